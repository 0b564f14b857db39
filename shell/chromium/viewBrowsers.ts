import { join } from 'node:path';
import { UserTouch } from '../userTouch.ts';
import { takeAddresses } from './addressesOfPages.ts';
import type { OpenViewPage } from './chromiumView.ts';
import { launchBrowser, type BrowserProcess } from './launchBrowser.ts';
import { watchDownloads, type AskForPlace } from './viewDownloads.ts';

interface Attached {
  sessionId: string;
  targetInfo: { targetId: string };
}

interface Running {
  process: BrowserProcess;
  /** Its last view is gone, and so will it be. */
  ends: boolean;
  /** The views' pages, those being opened, and files that are still arriving. */
  users: number;
  opening: number;
  sessions: Map<string, string>;
  ours: Set<string>;
  userAgent: Promise<string>;
  watchesDownloads: Promise<void>;
  touch: UserTouch;
  /** Of the view that was touched last. */
  openOutside: (address: string) => void;
}

/** The browsers that draw foreign pages: one for each storage, started with its first view and ended with its last. */
export class ViewBrowsers {
  readonly #folder: string;
  readonly #askForPlace: AskForPlace;
  readonly #running = new Map<string, Running>();

  constructor(folder: string, askForPlace: AskForPlace) {
    this.#folder = folder;
    this.#askForPlace = askForPlace;
  }

  readonly open: OpenViewPage = async (storage, openOutside = () => {}) => {
    let running = this.#running.get(storage);
    while (running?.ends) {
      // Two browsers can't share a folder.
      await running.process.exited;
      running = this.#running.get(storage);
    }
    running ??= this.#start(storage);
    const { process, sessions, ours } = running;
    const { root } = process.devtools;
    const release = this.#use(running);
    running.opening += 1;
    await running.watchesDownloads;
    // In a window of its own: the browser draws only the foremost page of each.
    const { targetId } = await root.send<{ targetId: string }>('Target.createTarget', {
      url: 'about:blank',
      newWindow: true,
    });
    ours.add(targetId);
    running.opening -= 1;
    this.#closeStrangers(running);
    const session = process.devtools.session(sessions.get(targetId)!);
    await session.send('Emulation.setUserAgentOverride', { userAgent: await running.userAgent });
    return {
      session,
      targetId,
      touched: () => {
        running.touch.mark();
        running.openOutside = openOutside;
      },
      close: () => {
        root.tell('Target.closeTarget', { targetId });
        release();
      },
    };
  };

  async close(): Promise<void> {
    await Promise.all([...this.#running.values()].map(running => this.#stop(running)));
  }

  /** The browser ends with its last user. */
  #use(running: Running): () => void {
    running.users += 1;
    return () => {
      running.users -= 1;
      if (running.users === 0) void this.#stop(running);
    };
  }

  #stop(running: Running): Promise<void> {
    running.ends = true;
    return running.process.close();
  }

  #start(storage: string): Running {
    const folder = join(this.#folder, storage.replaceAll(/[^\w-]/g, '_'));
    // The scale factor: pictures of a page can't be sharper than the browser's screen, which is a virtual one here.
    const touch = new UserTouch();
    const addresses = takeAddresses(join(folder, 'Addresses'), address => touch.take() && running.openOutside(address));
    const process = launchBrowser(folder, ['--headless=new', '--force-device-scale-factor=3'], addresses.environment);
    const { root } = process.devtools;
    const running: Running = {
      process,
      touch,
      openOutside: () => {},
      ends: false,
      users: 0,
      opening: 0,
      sessions: new Map(),
      ours: new Set(),
      userAgent: root
        .send<{ userAgent: string }>('Browser.getVersion')
        .then(({ userAgent }) => userAgent.replace('Headless', '')),
      watchesDownloads: watchDownloads(root, join(folder, 'Arriving files'), this.#askForPlace, touch, () =>
        this.#use(running),
      ),
    };
    running.userAgent.catch(() => {});
    running.watchesDownloads.catch(() => {});
    this.#running.set(storage, running);
    void process.exited.then(() => {
      addresses.stop();
      if (this.#running.get(storage) === running) this.#running.delete(storage);
    });
    root.on('Target.attachedToTarget', ({ sessionId, targetInfo }: Attached) => {
      process.devtools.session(sessionId).tell('Runtime.runIfWaitingForDebugger');
      running.sessions.set(targetInfo.targetId, sessionId);
      this.#closeStrangers(running);
    });
    root.tell('Target.setAutoAttach', {
      autoAttach: true,
      // New windows wait until they have been seen here; otherwise the page that opened one would hang for ever.
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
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
