import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { mkdir, open, readdir, rm } from 'node:fs/promises';
import http from 'node:http';
import https from 'node:https';
import { join } from 'node:path';
import type { UpdateState } from '#bridge/updates.ts';
import { move } from '../files.ts';
import { readAtMost } from '../readAtMost.ts';
import { settings } from '../settings.ts';
import { newerVersion } from './newerVersion.ts';
import { MAX_MANIFEST_BYTES, verifyManifest, type Installer } from './verifyManifest.ts';

const SECOND = 1000;
const PROGRESS_INTERVAL = 150;

export interface UpdaterOptions {
  /** The running version. */
  version: string;
  /** The installer that fits this host, such as "win-x64". */
  target: string;
  /** In PEM form. */
  publicKey: string;
  /** Where installers are kept. */
  directory: string;
  notify: (state: UpdateState) => void;
  /** Hands a file to the operating system; answers what went wrong, or an empty text. */
  openInstaller: (file: string) => Promise<string>;
  /** Milliseconds without data after which a download has failed. */
  stallLimit?: number;
}

/** Thrown into a download that was cancelled; nobody is told of it. */
const CANCELLED = new Error('Cancelled');

const messageOf = (error: unknown) => (error instanceof Error && error.message) || 'unknown';

/** The answer's body as a stream. A redirect is a failure like every other status. */
async function requireBody(url: string, signal: AbortSignal, failure: string): Promise<AsyncIterable<Buffer>> {
  // Node's plain client leaves half as much waiting for the garbage collector as `fetch` does.
  const client = url.startsWith('https:') ? https : http;
  const request = client.get(url, { signal, headers: { 'Cache-Control': 'no-cache' } });
  const [response] = (await once(request, 'response')) as [http.IncomingMessage];
  const status = response.statusCode ?? 0;
  if (status >= 200 && status < 300) return response;
  response.destroy();
  throw new Error(failure);
}

/** Fails unless what came is exactly what the manifest promises. */
async function saveInstaller(
  body: AsyncIterable<Buffer>,
  path: string,
  { size, sha256 }: Installer,
  onData: (received: number) => void,
): Promise<void> {
  const file = await open(path, 'w', 0o600);
  try {
    const hash = createHash('sha256');
    let received = 0;
    for await (const chunk of body) {
      received += chunk.length;
      if (received > size) throw new Error('Unexpected package size');
      onData(received);
      hash.update(chunk);
      await file.appendFile(chunk);
    }
    if (received !== size || hash.digest('hex') !== sha256) throw new Error('Package integrity check failed');
  } finally {
    await file.close();
  }
}

/** Offers newer versions, fetches their installers and hands them to the operating system when the user asks. */
export class DesktopUpdater {
  #options: UpdaterOptions;
  #state: UpdateState;
  /** The offered installer. */
  #installer: Installer | undefined;
  #readyPath: string | undefined;
  /** The version that the user put off. */
  #skipped: string | undefined;
  #checking: Promise<UpdateState> | undefined;
  #download: { controller: AbortController; result: Promise<UpdateState> } | undefined;
  #timers: NodeJS.Timeout[] = [];

  constructor(options: UpdaterOptions) {
    this.#options = options;
    this.#state = { phase: 'idle', current: options.version, enabled: true };
  }

  get state(): UpdateState {
    return this.#state;
  }

  start(): void {
    const automatic = () => void this.check(false);
    this.#timers = [setTimeout(automatic, 30 * SECOND), setInterval(automatic, 24 * 3600 * SECOND)];
    for (const timer of this.#timers) timer.unref();
  }

  stop(): void {
    for (const timer of this.#timers) clearTimeout(timer);
    this.#download?.controller.abort(CANCELLED);
  }

  setEnabled(enabled: boolean): UpdateState {
    return this.#set({ enabled });
  }

  skip(): UpdateState {
    if (this.#checking || this.#download) return this.#state;
    this.#skipped = this.#state.latest;
    return this.#set({ phase: 'idle', error: undefined, checkedAt: undefined });
  }

  /** Automatic checks stay silent until they have something to offer. */
  check(manual = true): Promise<UpdateState> {
    if (this.#checking) return this.#checking;
    const { phase, enabled } = this.#state;
    if (this.#download || phase === 'ready' || (!manual && (!enabled || phase === 'available'))) {
      return Promise.resolve(this.#state);
    }
    this.#checking = this.#check(manual).finally(() => (this.#checking = undefined));
    return this.#checking;
  }

  async #check(manual: boolean): Promise<UpdateState> {
    if (manual) this.#set({ phase: 'checking', error: undefined });
    try {
      const manifest = verifyManifest(await this.#readManifest(), this.#options.publicKey);
      const entry = manifest.installers.find(installer => installer.target === this.#options.target);
      const newer = newerVersion(manifest.version, this.#options.version);
      const offered = entry !== undefined && newer && (manual || manifest.version !== this.#skipped);
      this.#installer = offered ? entry : undefined;
      return this.#set({
        phase: offered ? 'available' : 'idle',
        latest: manifest.version,
        // If there is a newer version that isn't offered, nobody can say that the program is up to date.
        checkedAt: newer && !offered ? undefined : Date.now(),
        error: undefined,
        progress: undefined,
      });
    } catch (error) {
      console.warn('[updates] Check failed:', messageOf(error));
      return manual ? this.#set({ phase: 'error', error: 'check' }) : this.#state;
    }
  }

  async #readManifest(): Promise<string> {
    const url = new URL('/tesvo/update.json', settings.updateBase).href;
    const body = await requireBody(url, AbortSignal.timeout(10 * SECOND), 'Update check failed');
    const content = await readAtMost(MAX_MANIFEST_BYTES, body);
    if (!content) throw new Error('Manifest too large');
    return content.toString('utf8');
  }

  async download(): Promise<UpdateState> {
    // A check under way may still replace the offer.
    if (this.#checking) await this.#checking;
    const earlier = this.#download;
    if (earlier && !earlier.controller.signal.aborted) return earlier.result;
    const installer = this.#installer;
    if (!installer || this.#state.phase === 'ready') return this.#state;

    const controller = new AbortController();
    this.#set({ phase: 'downloading', progress: 0, error: undefined });
    const result = this.#run(installer, controller, earlier?.result);
    const download = { controller, result };
    this.#download = download;
    return result.finally(() => {
      if (this.#download === download) this.#download = undefined;
    });
  }

  async #run(installer: Installer, controller: AbortController, earlier?: Promise<unknown>): Promise<UpdateState> {
    const { signal } = controller;
    const cancelled = () => signal.reason === CANCELLED;
    try {
      // A cancelled download is still tidying up in the same folder.
      await earlier;
      const path = await this.#fetchInstaller(installer, controller);
      if (cancelled()) return this.#state;
      this.#readyPath = path;
      return this.#set({ phase: 'ready', progress: 1 });
    } catch (error) {
      if (cancelled()) return this.#state;
      console.warn('[updates] Download failed:', messageOf(error));
      return this.#set({ phase: 'error', error: 'download', progress: undefined });
    }
  }

  async #fetchInstaller(installer: Installer, controller: AbortController): Promise<string> {
    const { directory, stallLimit = 30 * SECOND } = this.#options;
    const { signal } = controller;
    const draft = join(directory, 'installer.part');
    const stop = (reason: string) => () => controller.abort(new Error(reason));
    const limit = setTimeout(stop('The download took too long'), 30 * 60 * SECOND);
    const stall = setTimeout(stop('No data came'), stallLimit);
    let pushedAt = -Infinity;
    try {
      signal.throwIfAborted();
      await mkdir(directory, { recursive: true, mode: 0o700 });
      for (const name of await readdir(directory)) {
        if (/\.(part|pkg|exe)$/i.test(name)) await rm(join(directory, name), { force: true });
      }
      const body = await requireBody(installer.url, signal, 'Download failed');
      await saveInstaller(body, draft, installer, received => {
        signal.throwIfAborted();
        stall.refresh();
        if (performance.now() - pushedAt <= PROGRESS_INTERVAL) return;
        pushedAt = performance.now();
        this.#set({ progress: received / installer.size });
      });
      signal.throwIfAborted();
      const path = join(directory, installer.file);
      await move(draft, path);
      // Cancelled while the file moved into place: nobody will ask for it.
      if (signal.aborted) await rm(path, { force: true });
      return path;
    } catch (error) {
      throw signal.aborted ? signal.reason : error;
    } finally {
      clearTimeout(limit);
      clearTimeout(stall);
      await rm(draft, { force: true }).catch(() => {});
    }
  }

  cancel(): UpdateState {
    this.#download?.controller.abort(CANCELLED);
    return this.#set({ phase: this.#installer ? 'available' : 'idle', progress: undefined, error: undefined });
  }

  async install(): Promise<UpdateState> {
    const path = this.#readyPath;
    const installer = this.#installer;
    if (this.#state.phase !== 'ready' || !path || !installer) return this.#state;
    try {
      const hash = createHash('sha256');
      let size = 0;
      for await (const chunk of createReadStream(path) as AsyncIterable<Buffer>) {
        size += chunk.length;
        hash.update(chunk);
      }
      if (size !== installer.size || hash.digest('hex') !== installer.sha256) throw new Error('Package changed');
      const problem = await this.#options.openInstaller(path);
      if (problem) throw new Error(problem);
      return this.#state;
    } catch (error) {
      console.warn('[updates] Install failed:', messageOf(error));
      this.#readyPath = undefined;
      return this.#set({ phase: 'error', error: 'install' });
    }
  }

  /** Applies a change and tells the page; a field set to undefined disappears. */
  #set(change: Partial<UpdateState>): UpdateState {
    const next = Object.entries({ ...this.#state, ...change }).filter(([, value]) => value !== undefined);
    this.#state = Object.fromEntries(next) as unknown as UpdateState;
    this.#options.notify(this.#state);
    return this.#state;
  }
}
