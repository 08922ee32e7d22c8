/**
 * Describes a throw-away home folder with its environment variables, usable until `remove` deletes
 * the folder.
 */
export interface SealedEnvironment {
  folder: string;
  env: Record<string, string>;
  remove(): Promise<void>;
}

export function createSealedEnvironment(): Promise<SealedEnvironment>;
export function sealThisProcess(): Promise<SealedEnvironment>;
export function freePort(): Promise<number>;
