// Who uses this desktop: one e-mail address, under which the engines know the user.
import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { Emitter } from '#shell/emitter.ts';
import { userDataPath } from './desktop.ts';
import { readJson, writeJson } from './files.ts';
import { settings } from './settings.ts';

const changed = new Emitter();
const identityFile = () => userDataPath('identity.json');

const asAddress = (email: unknown): string | undefined =>
  typeof email === 'string' && /^[^\s@]+@[^\s@]+$/.test(email.trim()) ? email.trim() : undefined;

function readIdentity(): string | undefined {
  if (settings.userEmail) return asAddress(settings.userEmail);
  return asAddress((readJson(identityFile()) as { email?: unknown } | null | undefined)?.email) ?? unwritten;
}

/** A name that people recognise, in a domain that is this installation's alone. */
function newIdentity(): string {
  let name = 'user';
  try {
    name =
      userInfo()
        .username.toLowerCase()
        .replace(/[^a-z0-9._-]+/g, '') || name;
  } catch {
    // The system may not know the account.
  }
  return `${name}@${randomBytes(4).toString('hex')}.tesvo.local`;
}

/** A new address that could not be stored: it lasts as long as the host. */
let unwritten: string | undefined;

/** The user's e-mail address; undefined when "identity.json" holds none. */
export function getIdentity(): string | undefined {
  const known = readIdentity();
  if (known || settings.userEmail || existsSync(identityFile())) return known;
  const email = newIdentity();
  try {
    writeJson(identityFile(), { email }, 2);
  } catch (error) {
    console.error('[identity] The new address could not be stored:', error);
    unwritten = email;
  }
  return email;
}

/** Hears of every change of the address. */
export const onIdentityChanged = changed.on;

/** Follows changes that the user makes to "identity.json". Answers the way to stop. */
export function watchIdentity(interval = 5000): () => void {
  let current = getIdentity();
  const look = () => {
    const now = readIdentity();
    if (now === current) return;
    current = now;
    changed.emit();
  };
  const timer = setInterval(look, interval).unref();
  return () => clearInterval(timer);
}
