/*
 * Signs an update manifest with an Ed25519 key; the signature covers exactly the payload bytes
 * that travel beside it in base64url.
 */
import { sign, type KeyObject } from 'node:crypto';

/** An update manifest as the maker publishes it. */
export function signManifest(privateKey: KeyObject, content: object): string {
  const payload = Buffer.from(JSON.stringify({ schemaVersion: 1, product: 'Tesvo', ...content }));
  // No digest is named, because Ed25519 does its own hashing.
  const signature = sign(null, payload, privateKey).toString('base64url');
  return JSON.stringify({ algorithm: 'Ed25519', payload: payload.toString('base64url'), signature });
}
