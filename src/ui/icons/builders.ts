/** One icon: its coordinate box, its inner markup and, where the root needs them, more attributes. */
export interface IconDef {
  readonly viewBox: string;
  readonly body: string;
  readonly attrs?: string;
}

export function i24(body: string, attrs?: string): IconDef {
  return attrs ? { viewBox: "0 0 24 24", body, attrs } : { viewBox: "0 0 24 24", body };
}
