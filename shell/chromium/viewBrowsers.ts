import { join } from 'node:path';
import type { OpenViewPage } from './chromiumView.ts';
import { launchBrowser, type BrowserProcess } from './launchBrowser.ts';

interface Attached {
  sessionId: string;
  targetInfo: { targetId: string };
}

interface Running {
  process: BrowserProcess;
  /** Its last view is gone, and so will it be. */
  ends: boolean;
  /** The views' pages and those being opened. */
  views: number;
  opening: number;
  sessions: Map<string, string>;
  ours: Set<string>;
  userAgent: Promise<string>;
}

/** The browsers that draw foreign pages: one for each storage, started with its first view and ended with its last. */
export class ViewBrowsers {
  readonly #folder: string;
  readonly #downloads: string;
  readonly #running = new Map<string, Running>();

  constructor(folder: string, downloads: string) {
    this.#folder = folder;
    this.#downloads = downloads;
  }

  readonly open: OpenViewPage = async storage => {
    let running = this.#running.get(storage);
    while (running?.ends) {
      // Two browsers can't share a folder.
      await running.process.exited;
      running = this.#running.get(storage);
    }
    running ??= this.#start(storage);
    const { process, sessions, ours } = running;
    const { root } = process.devtools;
    running.views += 1;
    running.opening += 1;
    const { targetId } = await root.send<{ targetId: string }>('Target.createTarget', { url: 'about:blank' });
    ours.add(targetId);
    running.opening -= 1;
    this.#closeStrangers(running);
    const session = process.devtools.session(sessions.get(targetId)!);
    await session.send('Emulation.setUserAgentOverride', { userAgent: await running.userAgent });
    return {
      session,
      targetId,
      close: () => {
        root.tell('Target.closeTarget', { targetId });
        running.views -= 1;
        if (running.views === 0) void this.#stop(running);
      },
    };
  };

  async close(): Promise<void> {
    await Promise.all([...this.#running.values()].map(running => this.#stop(running)));
  }

  #stop(running: Running): Promise<void> {
    running.ends = true;
    return running.process.close();
  }

  #start(storage: string): Running {
    const folder = join(this.#folder, storage.replaceAll(/[^\w-]/g, '_'));
    // Pictures of a page have at most as many pixels for each of its own as the browser's screen.
    const process = launchBrowser(folder, ['--headless=new', '--force-device-scale-factor=3']);
    const { root } = process.devtools;
    const running: Running = {
      process,
      ends: false,
      views: 0,
      opening: 0,
      sessions: new Map(),
      ours: new Set(),
      userAgent: root
        .send<{ userAgent: string }>('Browser.getVersion')
        .then(({ userAgent }) => userAgent.replace('Headless', '')),
    };
    running.userAgent.catch(() => {});
    this.#running.set(storage, running);
    void process.exited.then(() => {
      if (this.#running.get(storage) === running) this.#running.delete(storage);
    });
    root.on('Target.attachedToTarget', ({ sessionId, targetInfo }: Attached) => {
      running.sessions.set(targetInfo.targetId, sessionId);
      this.#closeStrangers(running);
    });
    root.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
      filter: [{ type: 'page' }],
    });
    root.tell('Browser.setDownloadBehavior', { behavior: 'allow', downloadPath: this.#downloads });
    return running;
  }

  /** Windows that foreign pages opened. */
  #closeStrangers({ opening, process, sessions, ours }: Running): void {
    if (opening > 0) return;
    for (const targetId of sessions.keys()) {
      if (ours.has(targetId)) continue;
      sessions.delete(targetId);
      process.devtools.root.tell('Target.closeTarget', { targetId });
    }
  }
}
