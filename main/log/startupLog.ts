// What an engine printed lately, in memory, for the user who watches it start. Ids: "local", or a shared workspace's.
import { redact } from './redact.ts';

const MAX_CHARACTERS = 24_000;
const logs = new Map<string, string>();

export function appendStartupLog(id: string, text: string): void {
  logs.set(id, (getStartupLog(id) + redact(text)).slice(-MAX_CHARACTERS));
}

export function getStartupLog(id = 'local'): string {
  return logs.get(id) ?? '';
}

export function clearStartupLog(id = 'local'): void {
  logs.delete(id);
}
