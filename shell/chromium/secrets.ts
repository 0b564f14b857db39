/*
 * Encrypts and decrypts texts with AES-256-GCM under a key kept in a file. The key is read at
 * first use, made if the file is missing, and then kept in memory. `encrypt` and `decrypt` share
 * one layout, 12 bytes of nonce, 16 of tag, then the data, so they must change together.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { SecretStorage } from '../index.ts';

const KEY_LENGTH = 32;
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

/** Encrypts with a key that only this user can read. Data: nonce, tag, then the text. */
export function secretStorage(keyFile: string): SecretStorage {
  let known: Buffer | undefined;
  // A failed read leaves `known` unset, so the next call tries again.
  const key = () => (known ??= readKey(keyFile));
  return {
    available: () => {
      try {
        return key().length === KEY_LENGTH;
      } catch {
        return false;
      }
    },
    encrypt: text => {
      // GCM must not use a nonce twice under one key, so each call draws a new one.
      const nonce = randomBytes(NONCE_LENGTH);
      const cipher = createCipheriv('aes-256-gcm', key(), nonce);
      const data = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), data]);
    },
    decrypt: data => {
      // An empty text encrypts to exactly 28 bytes and passes.
      if (data.length < NONCE_LENGTH + TAG_LENGTH) throw new Error('The secret is damaged');
      const decipher = createDecipheriv('aes-256-gcm', key(), data.subarray(0, NONCE_LENGTH), {
        authTagLength: TAG_LENGTH,
      });
      decipher.setAuthTag(data.subarray(NONCE_LENGTH, NONCE_LENGTH + TAG_LENGTH));
      // `final` throws when the tag doesn't match, as with altered data or another key.
      return Buffer.concat([decipher.update(data.subarray(NONCE_LENGTH + TAG_LENGTH)), decipher.final()]).toString(
        'utf8',
      );
    },
  };
}

function readKey(file: string): Buffer {
  try {
    return readFileSync(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
  // Linked into place whole, so that of two programs that start at once one key wins.
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const draft = `${file}.${process.pid}`;
  writeFileSync(draft, randomBytes(KEY_LENGTH), { mode: 0o600, flush: true });
  try {
    // Linking fails if the file exists by now. The draft is then dropped, and the read below
    // returns the other program's key.
    linkSync(draft, file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  } finally {
    rmSync(draft);
  }
  return readFileSync(file);
}
