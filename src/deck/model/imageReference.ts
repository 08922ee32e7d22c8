/** Whether a picture's address stands for one that storage keeps elsewhere: it is on its way, or lost. */
export function isImageReference(src: string): boolean {
  return /^pv-(blob|img):/.test(src);
}
