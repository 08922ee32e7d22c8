export interface ServiceAddresses {
  /** The product's web site. */
  siteOrigin: string;
  /** The web service, when it isn't at the web site. */
  apiBase?: string;
  /** The style sheets of the web-font service, when they aren't the web service's own. */
  webFonts?: string;
  /** The service runs on this machine, at a port that may change. */
  isLocal?: boolean;
}

declare global {
  /** Set by the server of the page, before its scripts run. Without it, both are at the page's own origin. */
  var plovintaService: ServiceAddresses | undefined;
}

export const LOCAL_SERVICE = "local";

/** Where the web service's parts are. */
export const endpoints = {
  get siteOrigin(): string {
    return withoutSlash(globalThis.plovintaService?.siteOrigin ?? globalThis.location?.origin ?? "");
  },
  get apiBase(): string {
    return withoutSlash(globalThis.plovintaService?.apiBase || this.siteOrigin);
  },
  /** Tells one web service from another. */
  get serviceName(): string {
    return globalThis.plovintaService?.isLocal ? LOCAL_SERVICE : this.apiBase;
  },
  get session(): string {
    return `${this.apiBase}/api/auth/session`;
  },
  get runtimeConfig(): string {
    return `${this.apiBase}/api/runtime-config`;
  },
  get accountSummary(): string {
    return `${this.apiBase}/api/account/summary`;
  },
  get featureFlags(): string {
    return `${this.apiBase}/api/feature-flags`;
  },
  get judge(): string {
    return `${this.apiBase}/api/judge`;
  },
  get themeColors(): string {
    return `${this.apiBase}/api/preferences/theme-colors`;
  },
  get referralSummary(): string {
    return `${this.apiBase}/api/referrals/summary`;
  },
  get templates(): string {
    return `${this.apiBase}/api/templates`;
  },
  get hostedCharts(): string {
    return `${this.apiBase}/api/charts`;
  },
  /** Answers a query of font families and weights with a style sheet. */
  get webFonts(): string {
    return globalThis.plovintaService?.webFonts ?? `${this.apiBase}/fonts/css2`;
  },
  get dashboard(): string {
    return `${this.siteOrigin}/dashboard`;
  },
  /** Where a personal model key is added. */
  get personalKeys(): string {
    return `${this.siteOrigin}/dashboard/ai-keys`;
  },
};

function withoutSlash(address: string): string {
  return address.replace(/\/+$/, "");
}
