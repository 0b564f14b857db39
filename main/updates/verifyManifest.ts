/*
 * Turns the text of an update manifest into a checked version and installer list, or throws. The
 * envelope's signature is verified first; then the payload is parsed and each installer entry is
 * tested for target, name, URL, size and digest. One bad entry refuses the whole manifest.
 * DesktopUpdater relies on the resulting size and digest when it saves and opens a file.
 */
import { createPublicKey, verify } from 'node:crypto';
import { settings } from '../settings.ts';

export const MAX_MANIFEST_BYTES = 256 * 1024;
export const MAX_INSTALLER_SIZE = 2 ** 31;
const TARGETS = ['darwin-arm64', 'darwin-x64', 'win-x64'];

export interface Installer {
  target: string;
  /** The installer's file name. */
  file: string;
  url: string;
  /** Bytes. */
  size: number;
  /** In lower-case hexadecimal. */
  sha256: string;
}

export interface UpdateManifest {
  version: string;
  installers: Installer[];
}

/**
 * Makes each field optional and unknown, so the compiler demands a check before use.
 */
type Unchecked<T> = { [Field in keyof T]?: unknown };

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;

/**
 * `seen` is shared by all entries of one manifest and grows with each call, so a target can occur
 * once.
 */
function checkInstaller(entry: Unchecked<Installer>, version: string, seen: Set<unknown>): Installer {
  const { target, file, url, size, sha256 } = entry;
  if (typeof target !== 'string' || !TARGETS.includes(target) || seen.has(target)) {
    throw new Error('Invalid installer target');
  }
  seen.add(target);
  const ending = target === 'win-x64' ? '.exe' : '.pkg';
  // No slash is allowed, so the name can't lead out of the folder it is joined to: `../2.0.0.exe`
  // fails.
  if (typeof file !== 'string' || !/^[\w.-][\w .-]*$/.test(file) || !file.includes(version) || !file.endsWith(ending)) {
    throw new Error('Invalid installer name');
  }
  if (typeof url !== 'string' || !isInstallerUrl(url, version, target, file)) throw new Error('Invalid installer URL');
  const goodSize = typeof size === 'number' && Number.isSafeInteger(size) && size > 0 && size <= MAX_INSTALLER_SIZE;
  if (!goodSize || typeof sha256 !== 'string' || !/^[0-9a-f]{64}$/.test(sha256)) {
    throw new Error('Invalid installer digest');
  }
  return { target, file, url, size, sha256 };
}

/** Installers come from the update server alone, from the folder of their own version. */
function isInstallerUrl(text: string, version: string, target: string, file: string): boolean {
  // The parser gives null for bad text instead of throwing. `?` and `#` are looked for in the raw
  // text, because a bare `?` at the end leaves `search` empty.
  const url = URL.parse(text);
  return (
    url !== null &&
    url.origin === new URL(settings.updateBase).origin &&
    !url.username &&
    !url.password &&
    !/[?#]/.test(text) &&
    url.pathname.startsWith(`/tesvo/releases/v${version}/`) &&
    url.pathname.endsWith(`/${target}/${encodeURIComponent(file)}`)
  );
}

/** Reads a signed manifest. Nothing of it is trusted before its signature has been verified. */
export function verifyManifest(text: string, publicKey: string): UpdateManifest {
  // Counts bytes, not characters, and comes before any parsing.
  if (Buffer.byteLength(text) > MAX_MANIFEST_BYTES) throw new Error('Update manifest too large');
  const envelope: unknown = JSON.parse(text);
  if (
    !isRecord(envelope) ||
    envelope.algorithm !== 'Ed25519' ||
    typeof envelope.payload !== 'string' ||
    typeof envelope.signature !== 'string'
  ) {
    throw new Error('Invalid update signature envelope');
  }
  const key = createPublicKey(publicKey);
  if (key.asymmetricKeyType !== 'ed25519') throw new Error('Expected Ed25519 update key');
  const payload = Buffer.from(envelope.payload, 'base64url');
  // Ed25519 does its own hashing, so no digest is named.
  if (!verify(null, payload, key, Buffer.from(envelope.signature, 'base64url'))) {
    throw new Error('Invalid update signature');
  }

  // These are the same bytes that the signature covers.
  const manifest: unknown = JSON.parse(payload.toString('utf8'));
  if (
    !isRecord(manifest) ||
    manifest.schemaVersion !== 1 ||
    manifest.product !== 'Tesvo' ||
    typeof manifest.version !== 'string' ||
    !/^\d+\.\d+\.\d+$/.test(manifest.version) ||
    !Array.isArray(manifest.installers) ||
    manifest.installers.length === 0
  ) {
    throw new Error('Invalid update manifest');
  }
  const { version } = manifest;
  const seen = new Set<unknown>();
  // An entry that isn't an object becomes `{}` and fails at its target.
  const installers = manifest.installers.map((entry: unknown) =>
    checkInstaller(isRecord(entry) ? entry : {}, version, seen),
  );
  return { version, installers };
}
