/**
 * Types imports ending in `?url` as a string, the default export.
 */
declare module "*?url" {
  const url: string;
  export default url;
}
