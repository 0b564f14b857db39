import { readFileSync } from 'node:fs';
import type { SecretStorage } from '#shell/index.ts';
import { isThere, keepAside, writeFileSafely } from '../files.ts';

/**
 * Records with secrets in them, in one file that only this user can read. They are read once; from then on the list in
 * memory counts. Where nothing can encrypt, a change lasts as long as the host.
 */
export class EncryptedList<T> {
  readonly #file: string;
  readonly #secrets: SecretStorage;
  readonly #take: (record: unknown) => T[];
  #records: T[] | undefined;
  #isDamaged = false;

  /** `take` answers what a stored record has become: itself, or nothing when it is of no use any more. */
  constructor(file: string, secrets: SecretStorage, take: (record: unknown) => T[]) {
    this.#file = file;
    this.#secrets = secrets;
    this.#take = take;
  }

  read(): T[] {
    return (this.#records ??= this.#load());
  }

  /** It fails when the disk does, and changes nothing then. */
  write(records: T[]): void {
    this.read();
    if (this.#secrets.available()) {
      const content = this.#secrets.encrypt(JSON.stringify(records));
      // One refused prompt of the keychain must not cost the user all keys.
      if (this.#isDamaged) keepAside(this.#file);
      this.#isDamaged = false;
      writeFileSafely(this.#file, content);
    } else console.warn(`[agent] Without secret storage this lasts until Tesvo quits: ${this.#file}`);
    this.#records = records;
  }

  #load(): T[] {
    if (!isThere(this.#file)) return [];
    try {
      const records = JSON.parse(this.#decrypt(readFileSync(this.#file))) as unknown;
      if (!Array.isArray(records)) throw new Error('It holds no list');
      return records.flatMap(this.#take);
    } catch (error) {
      console.warn(`[agent] ${this.#file} could not be read:`, error);
      this.#isDamaged = true;
      return [];
    }
  }

  #decrypt(content: Buffer): string {
    return this.#secrets.available() ? this.#secrets.decrypt(content) : content.toString();
  }
}
