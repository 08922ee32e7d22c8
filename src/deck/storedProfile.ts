import { type CompanyProfile, parseProfile } from "./profile";

/** Where the company profile was kept before there were styles. It seeds the first one. */
const PROFILE_KEY = "pvs:profile:v1";

/** The default profile when nothing readable is stored. */
export function loadProfile(): CompanyProfile {
  try {
    return parseProfile(JSON.parse(localStorage.getItem(PROFILE_KEY) ?? "null"));
  } catch {
    return parseProfile(undefined);
  }
}
