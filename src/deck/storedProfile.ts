import { type CompanyProfile, parseProfile } from "./profile";

/** Early versions stored the company profile here. The first style is made from it. */
const PROFILE_KEY = "pvs:profile:v1";

/** The default profile when nothing readable is stored. */
export function loadProfile(): CompanyProfile {
  try {
    return parseProfile(JSON.parse(localStorage.getItem(PROFILE_KEY) ?? "null"));
  } catch {
    return parseProfile(undefined);
  }
}
