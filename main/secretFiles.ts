// The host's secrets: each in a small encrypted file of its own in the folder "auth".
import { readFileSync, rmSync } from 'node:fs';
import { desktop, userDataPath } from './desktop.ts';
import { writeFileSafely } from './files.ts';

const secretFile = (name: string) => userDataPath('auth', `${name}.dat`);

/** Secrets that could not be written live as long as the host. Nothing is ever written without encryption. */
const unwritten = new Map<string, string>();

/** The secret; undefined when there is none, or when it can't be decrypted. */
export function readSecret(name: string): string | undefined {
  const file = secretFile(name);
  const kept = unwritten.get(file);
  if (kept !== undefined) return kept;
  const content = contentOf(file);
  return content && understand(content);
}

function contentOf(file: string): Buffer | undefined {
  try {
    return readFileSync(file);
  } catch {
    return undefined;
  }
}

function understand(content: Buffer): string | undefined {
  try {
    if (desktop().secrets.available()) return desktop().secrets.decrypt(content);
  } catch {
    // It may be one of the old files below.
  }
  return plainText(content);
}

/** Earlier versions wrote plain text where nothing could encrypt it. Encrypted bytes are no text. */
function plainText(content: Buffer): string | undefined {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(content);
    // oxlint-disable-next-line no-control-regex -- that is the difference
    return /[\x00-\x08\x0e-\x1f\x7f]/.test(text) ? undefined : text;
  } catch {
    return undefined;
  }
}

export function writeSecret(name: string, text: string): void {
  const file = secretFile(name);
  if (!desktop().secrets.available()) {
    holdSecret(name, text);
    return;
  }
  writeFileSafely(file, desktop().secrets.encrypt(text), 0o600);
  unwritten.delete(file);
}

/** Keeps a secret in memory alone. */
export const holdSecret = (name: string, text: string): void => void unwritten.set(secretFile(name), text);

/** For secrets that are in use already, and must not get lost with a full disk. */
export function keepSecret(name: string, text: string): void {
  try {
    writeSecret(name, text);
  } catch (error) {
    console.error(`[auth] "${name}" could not be saved and lasts as long as Tesvo runs:`, error);
    holdSecret(name, text);
  }
}

export function removeSecret(name: string): void {
  const file = secretFile(name);
  unwritten.delete(file);
  rmSync(file, { force: true });
}

/** For secrets that lock the user out of data when they are lost. */
export function requireLastingSecrets(): void {
  if (desktop().secrets.available()) return;
  throw new Error(
    "This system's secret storage is not available, so the password of the local data could not be kept.",
  );
}
