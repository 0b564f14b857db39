import { existsSync, readFileSync } from 'node:fs';
import type { SecretStorage } from '#shell/index.ts';
import { moveSync, writeFileSafely } from '../files.ts';

/**
 * Records with secrets in them, in one file that only this user can read. They are read once; from then on the list in
 * memory counts, and a change that can't be written lasts as long as the host.
 */
export class EncryptedList<T> {
  readonly #file: string;
  readonly #secrets: SecretStorage;
  readonly #take: (record: unknown) => T[];
  #records: T[] | undefined;
  #isUnreadable = false;

  /** `take` answers what a stored record has become: itself, or nothing when it is of no use any more. */
  constructor(file: string, secrets: SecretStorage, take: (record: unknown) => T[]) {
    this.#file = file;
    this.#secrets = secrets;
    this.#take = take;
  }

  read(): T[] {
    return (this.#records ??= this.#load());
  }

  write(records: T[]): void {
    this.read();
    this.#records = records;
    try {
      if (!this.#secrets.available()) throw new Error("this system's secret storage is not available");
      const content = this.#secrets.encrypt(JSON.stringify(records));
      if (this.#isUnreadable) this.#keepAside();
      writeFileSafely(this.#file, content, 0o600);
    } catch (error) {
      console.warn(`[agent] ${this.#file} could not be written, so the change is lost when Tesvo quits:`, error);
    }
  }

  #load(): T[] {
    if (!existsSync(this.#file)) return [];
    try {
      const records = JSON.parse(this.#decrypt(readFileSync(this.#file))) as unknown;
      if (!Array.isArray(records)) throw new Error('It holds no list');
      return records.flatMap(this.#take);
    } catch (error) {
      console.warn(`[agent] ${this.#file} could not be read:`, error);
      this.#isUnreadable = true;
      return [];
    }
  }

  #decrypt(content: Buffer): string {
    return this.#secrets.available() ? this.#secrets.decrypt(content) : content.toString();
  }

  /** One refused prompt of the keychain must not cost the user all keys. */
  #keepAside(): void {
    let kept = `${this.#file}.unreadable`;
    for (let count = 2; existsSync(kept); count++) kept = `${this.#file}.unreadable-${count}`;
    moveSync(this.#file, kept);
    this.#isUnreadable = false;
    console.warn(`[agent] What could not be read is kept in ${kept}`);
  }
}
