// What an OracleCloud account signs its requests with: four identity values and a private key.
import type { CredentialValues } from './CredentialValues.ts';
import { toBase64 } from './toBase64.ts';

export const OCI_FIELDS = ['user', 'tenancy', 'fingerprint', 'region'] as const;

type OciField = (typeof OCI_FIELDS)[number];

const IDENTITY_FORMS: Record<OciField, RegExp> = {
  user: /^ocid1\.user\.[\w.-]+$/,
  tenancy: /^ocid1\.tenancy\.[\w.-]+$/,
  fingerprint: /^[\da-f]{2}(?::[\da-f]{2}){15}$/i,
  region: /^[a-z][a-z\d]*(?:-[a-z\d]+)+-\d+$/,
};

function validOciIdentity(values: CredentialValues): boolean {
  return OCI_FIELDS.every(field => IDENTITY_FORMS[field].test(values[field] ?? ''));
}

const identityOf = (valueOf: (field: OciField) => string) =>
  Object.fromEntries(OCI_FIELDS.map(field => [field, valueOf(field)])) as Record<OciField, string>;

const PROFILE_LINE = /^\[([^\]]+)\](?:\s+[#;].*)?$/;
const ENTRY_LINE = /^([a-z_]+)\s*=\s*(.*)$/i;
const DEFAULT_PROFILE = 'DEFAULT';

/** The identity in the text of an OCI configuration file, from its DEFAULT profile or its only one. */
export function parseOciConfig(text: string): Record<OciField, string> {
  const profiles = new Map<string, Map<string, string>>();
  const open = (name: string) => {
    const profile = profiles.get(name) ?? new Map<string, string>();
    profiles.set(name, profile);
    return profile;
  };

  let current = DEFAULT_PROFILE;
  for (const line of text.replace(/^\uFEFF/, '').split(/\r?\n/)) {
    const content = line.trim();
    if (!content || /^[#;]/.test(content)) continue;
    const name = PROFILE_LINE.exec(content)?.[1];
    if (name !== undefined) {
      current = name.trim();
      open(current);
      continue;
    }
    const [, key, value] = ENTRY_LINE.exec(content) ?? [];
    if (key === undefined || value === undefined) throw new Error('invalidConfig');
    const field = key.toLowerCase();
    if (!OCI_FIELDS.some(known => known === field)) continue;
    const profile = open(current);
    if (profile.has(field)) throw new Error('invalidConfig');
    profile.set(field, value.replace(/\s+[#;].*$/, '').trim());
  }

  const chosen = profiles.get(DEFAULT_PROFILE) ?? (profiles.size === 1 ? [...profiles.values()][0] : undefined);
  const identity = identityOf(field => chosen?.get(field) ?? '');
  if (!validOciIdentity(identity)) throw new Error('invalidConfig');
  return identity;
}

/** The provider's console ends the keys that it hands out with this line. */
const CONSOLE_TRAILER = /\nOCI_API_KEY$/;
const KEY_BLOCK = /^-----BEGIN (RSA PRIVATE KEY|PRIVATE KEY|ENCRYPTED PRIVATE KEY)-----\n([^]+)\n-----END \1-----$/;
const LEGACY_HEADERS = /^Proc-Type:.*\nDEK-Info:.*\n[^\S\n]*\n/m;
const LEAST_KEY_BYTES = 64;

/** The PEM text of a private key with plain line ends. It may be encrypted, which only its passphrase can prove right. */
export function parseOciPrivateKey(text: string): string {
  const key = text
    .replace(/^\uFEFF/, '')
    .replace(/\r\n?/g, '\n')
    .trim()
    .replace(CONSOLE_TRAILER, '')
    .trimEnd();
  const body = KEY_BLOCK.exec(key)?.[2]?.replace(LEGACY_HEADERS, '').replace(/\s/g, '') ?? '';
  const digits = /^([A-Za-z\d+/]+)={0,2}$/.exec(body)?.[1] ?? '';
  const bytes = Math.floor((digits.length * 3) / 4);
  if (body.length % 4 !== 0 || bytes < LEAST_KEY_BYTES) throw new Error('invalidKey');
  return `${key}\n`;
}

/** What the engine is sent. */
export function buildOciCredentials(values: CredentialValues): CredentialValues {
  const identity = identityOf(field => (values[field] ?? '').trim());
  if (!validOciIdentity(identity)) throw new Error('invalidConfig');
  const key = toBase64(parseOciPrivateKey(values['key'] ?? ''));
  return { ...identity, key, keyPassword: values['keyPassword'] ?? '' };
}

/** What a stored account's credentials are entered again from: its secrets stay behind. */
export function createOciUpdateDraft(stored: Record<string, unknown>): CredentialValues {
  const identity = identityOf(field => {
    const value = stored[field];
    return typeof value === 'string' ? value : '';
  });
  return { ...identity, key: '', keyPassword: '' };
}
