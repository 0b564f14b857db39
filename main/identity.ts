// Who uses this desktop: one e-mail address, under which the engines know the user.
import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { Emitter } from '#shell/emitter.ts';
import { userDataPath } from './desktop.ts';
import { moveSync, readJson, writeFileSafely } from './files.ts';
import { settings } from './settings.ts';

const changed = new Emitter();
const identityFile = () => userDataPath('identity.json');
/** The address that the last start found. */
const lastIdentityFile = () => userDataPath('identity.last.json');

function readIdentity(): string | undefined {
  const stored = readJson(identityFile());
  const email = settings.userEmail || (stored as { email?: unknown } | undefined)?.email;
  return typeof email === 'string' && /^[^\s@]+@[^\s@]+$/.test(email.trim()) ? email.trim() : undefined;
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

const store = (file: string, email: string) => writeFileSafely(file, `${JSON.stringify({ email }, null, 2)}\n`);

/** The user's e-mail address; undefined when "identity.json" holds none. */
export function getIdentity(): string | undefined {
  if (!settings.userEmail && !existsSync(identityFile())) store(identityFile(), newIdentity());
  return readIdentity();
}

/** A file that a crash has damaged is kept aside: without an address nobody gets into the local workspace. */
function restoreIdentity(): void {
  const file = identityFile();
  if (settings.userEmail) return;
  const last = (readJson(lastIdentityFile()) as { email?: unknown } | undefined)?.email;
  if (existsSync(file) && readJson(file) === undefined) {
    moveSync(file, `${file}.unreadable`);
    if (typeof last === 'string') store(file, last);
  }
  const email = getIdentity();
  if (email && email !== last) store(lastIdentityFile(), email);
}

/** Hears of every change of the address. */
export const onIdentityChanged = changed.on;

/** Follows changes that the user makes to "identity.json". Answers the way to stop. */
export function watchIdentity(interval = 5000): () => void {
  try {
    restoreIdentity();
  } catch (error) {
    console.error('[identity] The address could not be kept safe:', error);
  }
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
