// Who uses this desktop: one e-mail address, under which the engines know the user.
import { randomBytes } from 'node:crypto';
import { accessSync, constants, existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { isAddress } from '#common/sharedDb.ts';
import { Emitter } from '#shell/emitter.ts';
import { userDataPath } from './desktop.ts';
import { isThere, keepAside, readJson, writeJson } from './files.ts';
import { settings } from './settings.ts';

const changed = new Emitter();
const identityFile = () => userDataPath('identity.json');
/** The address that the last start found. */
const lastIdentityFile = () => userDataPath('identity.last.json');

const asAddress = (email: unknown): string | undefined =>
  typeof email === 'string' && isAddress(email.trim()) ? email.trim() : undefined;

const addressIn = (file: string) => asAddress((readJson(file) as { email?: unknown } | null | undefined)?.email);

/** Without access to the file the user is still who he was at the last start. */
function readIdentity(): string | undefined {
  if (settings.userEmail) return asAddress(settings.userEmail);
  return addressIn(isClosed(identityFile()) ? lastIdentityFile() : identityFile()) ?? unwritten;
}

function isClosed(file: string): boolean {
  try {
    accessSync(file, constants.R_OK);
    return false;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ENOENT';
  }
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

const store = (file: string, email: string) => writeJson(file, { email }, 2);

/** A new address that could not be stored: it lasts as long as the host. */
let unwritten: string | undefined;

/** The user's e-mail address; undefined when "identity.json" holds none. */
export function getIdentity(): string | undefined {
  const known = readIdentity();
  if (known || settings.userEmail || existsSync(identityFile())) return known;
  const email = newIdentity();
  try {
    store(identityFile(), email);
  } catch (error) {
    console.error('[identity] The new address could not be stored:', error);
    unwritten = email;
  }
  return email;
}

/** The local workspace's account hangs on the address: when it is lost, the one of the last start comes back. */
function restoreIdentity(): void {
  const file = identityFile();
  if (settings.userEmail) return;
  const last = addressIn(lastIdentityFile());
  if (!readIdentity() && !isClosed(file)) {
    if (isThere(file)) keepAside(file);
    if (last) store(file, last);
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
