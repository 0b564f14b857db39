import { userDataPath } from '../desktop.ts';

/** Where the engines on this machine keep their logs, and the local one its database. */
export const engineFolder = (...parts: string[]): string => userDataPath('local-engine', ...parts);
