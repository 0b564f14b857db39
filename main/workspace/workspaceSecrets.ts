import type { ProxySecretFlags, ProxySecrets } from '#bridge/workspace.ts';
import { readSecret, removeSecret, writeSecret } from '../secretFiles.ts';

const MEMBERS = ['password', 'passphrase', 'keyContent'] as const;

/** The secrets of a workspace's route. */
export function getSecrets(id: string): ProxySecrets {
  try {
    const stored: unknown = JSON.parse(readSecret(`proxy-${id}`) ?? '{}');
    return stored && typeof stored === 'object' && !Array.isArray(stored) ? stored : {};
  } catch {
    return {};
  }
}

/** An absent member keeps the stored one, an empty one deletes it. */
export function setSecrets(id: string, patch: ProxySecrets): void {
  replaceSecrets(id, withSecrets(getSecrets(id), patch));
}

export function replaceSecrets(id: string, secrets: ProxySecrets): void {
  if (Object.keys(secrets).length === 0) clearSecrets(id);
  else writeSecret(`proxy-${id}`, JSON.stringify(secrets));
}

/** The stored secrets with the given ones over them; only texts that aren't empty remain. */
export function withSecrets(stored: ProxySecrets, given: ProxySecrets = {}): ProxySecrets {
  const members = MEMBERS.map(name => [name, given[name] ?? stored[name]] as const);
  return Object.fromEntries(members.filter(([, value]) => value));
}

export function secretFlags(id: string): ProxySecretFlags {
  const { password, passphrase, keyContent } = getSecrets(id);
  return { hasPassword: !!password, hasPassphrase: !!passphrase, hasKeyContent: !!keyContent };
}

export const clearSecrets = (id: string): void => removeSecret(`proxy-${id}`);

/** "db": the password of a team's database. "login": a sign-in password that the user entered for its engine. */
export type SharedSecret = 'db' | 'login';

export const getSharedSecret = (kind: SharedSecret, id: string): string | null =>
  readSecret(`shared-${kind}-${id}`) ?? null;

export const setSharedSecret = (kind: SharedSecret, id: string, value: string): void =>
  writeSecret(`shared-${kind}-${id}`, value);

export function setOrRemoveSharedSecret(kind: SharedSecret, id: string, value: string | null): void {
  if (value) setSharedSecret(kind, id, value);
  else removeSecret(`shared-${kind}-${id}`);
}

export function clearSharedSecrets(id: string): void {
  setOrRemoveSharedSecret('db', id, null);
  setOrRemoveSharedSecret('login', id, null);
}
