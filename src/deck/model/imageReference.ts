/** Whether the address is only a reference to a picture in storage, which is still loading or lost. */
export function isImageReference(src: string): boolean {
  return /^pv-(blob|img):/.test(src);
}
