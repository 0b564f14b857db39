// The one main window, what closing it does, and the way out of the program.
import { app, type ClosePrompt, type CloseBehavior } from '#bridge/app.ts';
import { win } from '#bridge/win.ts';
import { Emitter } from '#shell/emitter.ts';
import type { DesktopShell, ShellWindow } from '#shell/index.ts';
import { mainWindow, setMainWindow } from '../desktop.ts';
import { eventually } from '../eventually.ts';
import { handle, push } from '../handle.ts';
import { AgentPanel } from './agentPanel.ts';
import { createMainWindow } from './createMainWindow.ts';
import { getCloseBehavior, writeLifecyclePrefs } from './lifecyclePrefs.ts';
import type { Tray } from './tray.ts';

export interface LifecycleParts {
  hasActiveAgentRuns(): boolean;
  /** Stops every engine at once; the program ends when all have settled, however that went. */
  stopEngines(): Promise<unknown>[];
  /** Prepares each new main window, before it loads its page. */
  prepareWindow(window: ShellWindow): void;
}

const REST_MS = 10_000;
/** How long a signal that ends the program waits for changes that the page is storing. */
const STORED_WITHIN_MS = 3000;

/**
 * Every way to quit ends in `#beforeQuit`, up to three times: it holds the quit back while the page asks about an answer
 * that is being written or changes that are being stored, then while the engines stop, and lets the last one through.
 */
export class Lifecycle {
  #shell: DesktopShell;
  #parts: LifecycleParts;
  #panel: AgentPanel;
  #tray: Tray | undefined;
  readonly #committed = new Emitter();
  /** What the page has been asked and has not yet answered. */
  #prompt: ClosePrompt['kind'] | undefined;
  /** The page's close dialog exists: it has sent its texts since the page began to load. */
  #dialogReady = false;
  /** The page is storing something. */
  #unstored = false;
  /** The page has approved a quit. */
  #approved = false;
  /** The host has committed to quitting. */
  #quitting = false;
  #enginesStopped = false;
  #relaunch = false;

  /** Told once, when the quit can no longer be called off. */
  readonly onQuitting = this.#committed.on;

  constructor(shell: DesktopShell, parts: LifecycleParts) {
    this.#shell = shell;
    this.#parts = parts;
    this.#panel = new AgentPanel(shell);
    shell.onBeforeQuit((hold, bySignal) => this.#beforeQuit(hold, bySignal));
    shell.onAllWindowsClosed(() => {
      if (!this.#staysWithoutWindow()) shell.quit();
    });
    this.#answerPage();
  }

  setTray(tray: Tray | undefined): void {
    this.#tray = tray;
  }

  /** Starts the program anew, unless the user calls off the quit that this takes. */
  relaunch(): void {
    this.#relaunch = true;
    this.#shell.quit();
  }

  showMainWindow(): void {
    if (this.#quitting) {
      // Whoever starts the program while it is ending gets it once it has.
      this.#shell.relaunchOnExit(true);
      return;
    }
    const window = mainWindow() ?? this.#createWindow();
    if (window.isMinimized()) window.restore();
    window.show();
    window.focus();
  }

  createWindow(): void {
    if (!mainWindow()) this.#createWindow();
  }

  #createWindow(): ShellWindow {
    this.#dialogReady = false;
    return createMainWindow(this.#shell, window => {
      setMainWindow(window);
      window.onClose(cancel => this.#closing(window, cancel));
      window.onClosed(() => this.#forgetPage());
      // A page that is reloaded can't tidy up after itself, so that is done here.
      window.page.onLoading(() => {
        this.#forgetPage();
        this.#panel.reset(window);
      });
      window.page.onReload(cancel => {
        if (!this.#unstored) return;
        cancel();
        push(app.onReload);
      });
      let crashedAt = -Infinity;
      window.page.onCrashed(() => {
        console.error('[window] The page has crashed');
        this.#forgetPage();
        // One that crashes at every start would otherwise do so without a pause.
        const rest = performance.now() - crashedAt > REST_MS ? 0 : REST_MS;
        crashedAt = performance.now();
        setTimeout(() => window.isDestroyed() || window.page.reload(), rest);
      });
      this.#parts.prepareWindow(window);
    });
  }

  #forgetPage(): void {
    // A prompt that no dialog has shown yet waits for the next page.
    if (this.#dialogReady && this.#prompt) {
      this.#prompt = undefined;
      this.#relaunch = false;
    }
    this.#dialogReady = false;
    this.#unstored = false;
  }

  #staysWithoutWindow(): boolean {
    return this.#tray !== undefined || process.platform === 'darwin';
  }

  #closing(window: ShellWindow, cancel: () => void): void {
    if (this.#quitting) return;
    cancel();
    const behavior = getCloseBehavior();
    if (behavior === 'quit') this.#shell.quit();
    else if (behavior === 'background' && this.#staysWithoutWindow()) window.hide();
    else this.#ask('choose');
  }

  #ask(kind: ClosePrompt['kind']): void {
    this.showMainWindow();
    if (this.#prompt === kind) {
      // The user asks for the second time, and there is no page that could show the question: the program quits.
      if (!this.#dialogReady) this.#quitApproved();
      return;
    }
    this.#prompt = kind;
    if (this.#dialogReady) this.#sendPrompt(kind);
  }

  #sendPrompt(kind: ClosePrompt['kind']): void {
    push(app.onBeforeClose, { agentBusy: this.#parts.hasActiveAgentRuns(), kind });
  }

  #quitApproved(): void {
    this.#approved = true;
    this.#shell.quit();
  }

  #decide(action: 'background' | 'quit' | 'cancel', remember: boolean): void {
    const kind = this.#prompt;
    if (!kind) return;
    this.#prompt = undefined;
    const store = (closeBehavior: CloseBehavior) => {
      if (!remember || kind !== 'choose') return;
      try {
        writeLifecyclePrefs({ closeBehavior });
      } catch (error) {
        // What was chosen happens all the same; the next time the question comes again.
        console.error('[lifecycle] The choice could not be stored:', error);
      }
    };
    if (action === 'quit') {
      store('quit');
      this.#quitApproved();
      return;
    }
    this.#relaunch = false;
    if (action === 'cancel' || !this.#staysWithoutWindow()) return;
    store('background');
    push(app.onCloseBehaviorChanged, getCloseBehavior());
    mainWindow()?.hide();
  }

  #beforeQuit(hold: () => void, bySignal = false): void {
    if (this.#enginesStopped) return;
    hold();
    // The engines are stopping already, and the program ends after them.
    if (this.#quitting) return;
    if (bySignal && this.#unstored) {
      void eventually(() => !this.#unstored, { within: STORED_WITHIN_MS }).then(() => this.#quitApproved());
      return;
    }
    if (!bySignal && !this.#approved && (this.#unstored || this.#parts.hasActiveAgentRuns())) {
      this.#ask('quit');
      return;
    }
    this.#quitting = true;
    this.#shell.relaunchOnExit(this.#relaunch);
    this.#committed.emit();
    this.#tray?.destroy();
    this.#tray = undefined;
    // The engines take a moment, in which nobody can work.
    mainWindow()?.hide();
    void Promise.allSettled(this.#parts.stopEngines()).then(stops => {
      for (const stop of stops) {
        if (stop.status === 'rejected') console.error('[lifecycle] An engine did not stop:', stop.reason);
      }
      this.#enginesStopped = true;
      this.#shell.quit();
    });
  }

  #answerPage(): void {
    const panel = this.#panel;
    const decide = this.#decide.bind(this);
    const tray = () => this.#tray;
    const setUnstored = (unstored: boolean) => {
      this.#unstored = unstored;
    };
    const dialogReady = () => {
      if (this.#dialogReady) return;
      this.#dialogReady = true;
      if (this.#prompt) this.#sendPrompt(this.#prompt);
    };
    handle(app, {
      confirmClose: (action, remember = false) => decide(action, remember),
      setUnstored,
      getCloseBehavior: () => getCloseBehavior(),
      setCloseBehavior(closeBehavior) {
        writeLifecyclePrefs({ closeBehavior });
        push(app.onCloseBehaviorChanged, closeBehavior);
      },
      setTrayLabels(labels) {
        // The page's close dialog sends the tray's texts as soon as it listens.
        dialogReady();
        if (Object.values(labels).some(text => text.length >= 160)) return;
        writeLifecyclePrefs({ labels });
        tray()?.refresh();
      },
    });
    handle(win, {
      minimize() {
        this.window.minimize();
      },
      toggleMaximize() {
        if (this.window.isMaximized()) this.window.unmaximize();
        else this.window.maximize();
      },
      close() {
        this.window.close();
      },
      isMaximized() {
        return this.window.isMaximized();
      },
      setBillsAgentPanel(owner, open) {
        // The window only grows for an owner, who makes it smaller again.
        if (!owner) return 'overlay';
        return open ? panel.open(this.window, owner) : panel.close(this.window, owner);
      },
    });
  }
}
