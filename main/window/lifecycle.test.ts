/*
 * Drives a `Lifecycle` against a fake shell, with the test playing both the user and the page.
 * `start()` wires shell, lifecycle, window and usually a tray, then reports the page's dialog as
 * ready. From there a test closes the window, quits or emits page events, answers through bridge
 * channels, and reads the outcome from pushed messages, window state, the stored preferences and
 * the count of engine stops. The engines' promise stays open until a test resolves it, so a quit
 * can be watched halfway.
 */
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as tick } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { app, type TrayLabels } from '#bridge/app.ts';
import { win } from '#bridge/win.ts';
import { setDesktop } from '../desktop.ts';
import { connectBridge } from '../handle.ts';
import { FakeShell } from '../testing/fakeShell.ts';
import { widened } from './agentPanel.ts';
import { Lifecycle } from './lifecycle.ts';
import { getCloseBehavior, readLifecyclePrefs } from './lifecyclePrefs.ts';
import { installTray } from './tray.ts';

/**
 * German texts, unlike the tray's English fallback, so a tray that shows them must have taken them
 * from the page.
 */
const labels: TrayLabels = {
  open: 'Öffnen',
  settings: 'Einstellungen',
  quit: 'Beenden',
  running: 'läuft',
  starting: 'startet',
  stopped: 'steht',
  error: 'gestört',
};

/**
 * Without a tray the window may hide only on macOS, because `#staysWithoutWindow` then depends on
 * the platform alone.
 */
function start({ tray = true } = {}) {
  const shell = new FakeShell();
  setDesktop(shell);
  connectBridge(shell);
  const engines = Promise.withResolvers<void>();
  // `stops` counts how often the lifecycle asks the engines to stop; `stopEngines` is the test's
  // own switch that lets them finish.
  const state = { busy: false, phase: 'idle' as 'idle' | 'running', stops: 0, stopEngines: engines.resolve };
  const lifecycle = new Lifecycle(shell, {
    hasActiveAgentRuns: () => state.busy,
    stopEngines() {
      state.stops++;
      return [engines.promise];
    },
    prepareWindow: () => {},
  });
  lifecycle.createWindow();
  let statusChanged = () => {};
  if (tray) {
    lifecycle.setTray(
      installTray(shell, {
        show: () => lifecycle.showMainWindow(),
        settings: () => {},
        quit: () => shell.quit(),
        phase: () => state.phase,
        onStatusChanged(listener) {
          statusChanged = listener;
          return () => {};
        },
      }),
    );
  }
  const window = shell.created[0]!;
  // Lists every prompt pushed so far, answered or not, so its length only grows during a test.
  const prompts = () => window.page.pushed(app.onBeforeClose);
  /** The page's close dialog tells that it listens by sending the tray's texts. */
  const pageReady = () => shell.tell(app.setTrayLabels, labels);
  // Without this the lifecycle would only note a prompt and push nothing until the texts arrive.
  pageReady();
  return { shell, lifecycle, state, window, prompts, pageReady, statusChanged: () => statusChanged() };
}

test('closing asks once; "background" hides and is remembered only when asked to', async () => {
  const { shell, lifecycle, window, prompts } = start();
  window.close();
  // The same question is still open and its dialog is ready, so `#ask` returns without a second
  // push.
  window.close();
  expect(prompts()).toEqual([{ agentBusy: false, kind: 'choose' }]);
  // `remember` defaults to false, so the window hides but the file gets no `closeBehavior`.
  shell.tell(app.confirmClose, 'background');
  expect([window.visible, readLifecyclePrefs().closeBehavior]).toEqual([false, undefined]);

  shell.trays[0]!.choose('Öffnen');
  expect(window.visible).toBe(true);
  window.close();
  shell.tell(app.confirmClose, 'background', true);
  expect(readLifecyclePrefs().closeBehavior).toBe('background');
  // The first answer stored nothing, so the page was told the platform's default, which is "ask"
  // except on macOS.
  expect(window.page.pushed(app.onCloseBehaviorChanged)).toEqual(['ask', 'background']);

  lifecycle.showMainWindow();
  window.close();
  // The stored choice now hides the window directly; the two prompts are those from before.
  expect([window.visible, prompts().length]).toEqual([false, 2]);
  await expect(shell.ask(app.setCloseBehavior, 'Ask' as never)).rejects.toThrow(/^Invalid close behavior$/);
});

test('who chooses to quit gets out, though the choice can’t be stored', () => {
  const { shell, state, window } = start();
  rmSync(shell.userData, { recursive: true });
  // A link to a missing target makes the write fail. `#decide` logs that and goes on to the
  // approved quit.
  symlinkSync('/missing/disk', shell.userData);
  window.close();
  shell.tell(app.confirmClose, 'quit', true);
  expect(state.stops).toBe(1);
  rmSync(shell.userData);
});

test('without a tray the window never disappears into the background', () => {
  const { shell, window, prompts } = start({ tray: false });
  window.close();
  // `#decide` returns before storing: a remembered "background" would be a choice that can't be
  // carried out here.
  shell.tell(app.confirmClose, 'background', true);
  expect([window.visible, readLifecyclePrefs().closeBehavior, prompts().length]).toEqual([true, undefined, 1]);
});

test('a signal ends the program without a question, once changes are stored', async () => {
  const { shell, state, prompts } = start();
  // Busy agents would make an ordinary quit ask. A signal skips that check, and once the wait is
  // over the quit counts as approved.
  state.busy = true;
  shell.tell(app.setUnstored, true);
  shell.beforeQuit.emit(() => {}, true);
  expect(state.stops).toBe(0);
  shell.tell(app.setUnstored, false);
  // The lifecycle notices the stored changes by waiting asynchronously, so the stop can't be
  // expected at once.
  await expect.poll(() => state.stops).toBe(1);
  expect(prompts()).toEqual([]);
});

test('a quit waits for busy agents and for the engines, however often it is asked for', async () => {
  const { shell, state, window, prompts } = start();
  state.busy = true;
  shell.quit();
  shell.quit();
  expect(prompts()).toEqual([{ agentBusy: true, kind: 'quit' }]);
  // Cancelling clears the open prompt, so the next quit asks afresh instead of being taken for a
  // repetition.
  shell.tell(app.confirmClose, 'cancel');
  expect(state.stops).toBe(0);

  shell.quit();
  // `remember` has no effect here: only an answer to the "choose" prompt is stored, which the last
  // line confirms.
  shell.tell(app.confirmClose, 'quit', true);
  expect([state.stops, shell.trays[0]!.destroyed, shell.ended]).toEqual([1, true, false]);
  // A quit during the stopping is merely held back; it must not stop the engines a second time.
  shell.quit();
  await tick();
  expect([state.stops, shell.ended, window.isDestroyed()]).toEqual([1, false, false]);
  // Now all stops have settled, so the lifecycle quits once more and `#beforeQuit` lets that one
  // through.
  state.stopEngines();
  await tick();
  expect([shell.ended, readLifecyclePrefs().closeBehavior]).toEqual([true, undefined]);
});

test('a page that is storing something is asked before it goes, unless it has gone already', () => {
  const { shell, state, window, prompts } = start();
  // Emits a reload request and tells whether the lifecycle called the cancel function it was
  // given.
  const reload = () => {
    let isHeld = false;
    window.page.reloading.emit(() => (isHeld = true));
    return isHeld;
  };
  shell.tell(app.setUnstored, true);
  expect([reload(), window.page.pushed(app.onReload).length]).toEqual([true, 1]);
  shell.quit();
  expect([prompts(), state.stops]).toEqual([[{ agentBusy: false, kind: 'quit' }], 0]);
  shell.tell(app.confirmClose, 'cancel');
  // The new load runs `#forgetPage`, which clears the unstored flag. Otherwise a page that is gone
  // would hold back reloads and quits for good.
  window.page.reload();
  expect(reload()).toBe(false);
  shell.quit();
  expect(state.stops).toBe(1);
});

test('a relaunch that the user calls off is forgotten', async () => {
  const { shell, lifecycle, state } = start();
  let committed = 0;
  lifecycle.onQuitting(() => committed++);
  state.busy = true;
  lifecycle.relaunch();
  // Cancelling also resets `#relaunch`. If it stayed set, the ordinary quit below would start the
  // program again.
  shell.tell(app.confirmClose, 'cancel');
  expect(committed).toBe(0);
  state.busy = false;
  shell.quit();
  expect([committed, shell.relaunch]).toEqual([1, false]);
});

test('who starts the program while it is ending, out of sight, gets it again', () => {
  const { shell, lifecycle, window } = start();
  // Nothing is busy or unstored, so this commits at once: the window is hidden and
  // `relaunchOnExit` receives false.
  shell.quit();
  expect([window.visible, shell.relaunch]).toEqual([false, false]);
  // After the commitment this only switches the relaunch on; showing a window that is about to go
  // would be no use.
  lifecycle.showMainWindow();
  expect([window.visible, shell.relaunch]).toEqual([false, true]);
});

// Both ways of losing a page run `#forgetPage`, so the same steps must hold for each.
test.each([
  { case: 'reloads', lose: (page: ReturnType<typeof start>['window']['page']) => page.reload() },
  { case: 'crashes', lose: (page: ReturnType<typeof start>['window']['page']) => page.crashed.emit() },
])('a page that $case takes its dialog along, and the window can still be closed', ({ lose }) => {
  const { shell, window, prompts, pageReady } = start();
  window.close();
  lose(window.page);
  // The first prompt was dropped with the dialog that showed it, so the new page isn't sent it
  // again and the count stays at one.
  pageReady();
  expect(prompts()).toHaveLength(1);
  window.close();
  expect(prompts()).toHaveLength(2);

  // Closed while the page loads: it is asked when it can answer, and twice in a row lets the user out.
  lose(window.page);
  // No dialog is ready, so `#ask` only keeps the kind. `pageReady` then sends it as the third
  // prompt.
  window.close();
  expect(prompts()).toHaveLength(2);
  pageReady();
  expect(prompts()).toHaveLength(3);
  lose(window.page);
  window.close();
  // The same prompt is still waiting and no dialog can show it, so this second close approves the
  // quit, and the tray goes with the commitment.
  window.close();
  expect(shell.trays[0]!.destroyed).toBe(true);
});

test('a page that crashes comes back, the second time after a rest', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { window } = start();
  let loads = 0;
  window.page.onLoading(() => loads++);
  const loadsAfter = (time: number) => {
    vi.advanceTimersByTime(time);
    return loads;
  };
  window.page.crashed.emit();
  expect(loadsAfter(0)).toBe(1);
  // This crash follows the first within ten seconds, so the reload rests for 10,000 ms: nothing
  // after 9000, the second load after 1000 more.
  window.page.crashed.emit();
  expect([loadsAfter(9000), loadsAfter(1000)]).toEqual([1, 2]);
});

test('links open in the user’s own programs, and no others do', async () => {
  const { shell, window } = start();
  window.page.newWindow.emit('https://docs.tesvo.example');
  // Both events lead to the same `openUrl` call; the file address must not turn up among the
  // opened ones.
  window.page.navigateAway.emit('file:///etc/passwd');
  await tick();
  expect(shell.opened).toEqual(['https://docs.tesvo.example']);
});

test('the tray follows the engine and takes the page’s texts, but no overlong ones', () => {
  const { shell, state, statusChanged } = start();
  const tray = shell.trays[0]!;
  // The phase is "idle", which the tray shows with its text for "stopped".
  expect(tray.tooltip).toBe('Tesvo — steht');
  state.phase = 'running';
  statusChanged();
  expect(tray.tooltip).toBe('Tesvo — läuft');
  expect(tray.menu[1]).toEqual({ label: 'läuft', enabled: false });
  // One text of 160 characters makes the lifecycle ignore the whole set; 159 is the longest that
  // passes.
  shell.tell(app.setTrayLabels, { ...labels, open: 'x'.repeat(160) });
  expect(readLifecyclePrefs().labels?.open).toBe('Öffnen');
  // The additional key must not reach the file, so the stored keys are compared as a whole.
  shell.tell(app.setTrayLabels, { ...labels, open: 'x'.repeat(159), more: 1 } as TrayLabels);
  expect(Object.keys(readLifecyclePrefs().labels!)).toEqual(Object.keys(labels));
});

test('a damaged preferences file counts as none', () => {
  const shell = new FakeShell();
  setDesktop(shell);
  mkdirSync(shell.userData, { recursive: true });
  // The JSON breaks off in the middle of a value, so each platform falls back to its own default.
  writeFileSync(join(shell.userData, 'lifecycle.json'), '{"closeBehavior":"qu');
  expect([getCloseBehavior('darwin'), getCloseBehavior('win32')]).toEqual(['background', 'ask']);
});

test('the window makes room for the agent panel and takes it back', async () => {
  const screen = { x: 0, y: 0, width: 1920, height: 1080 };
  const bounds = { x: 600, y: 40, width: 1400, height: 900 };
  // 1400 + 410 = 1810 wide; the right edge of the screen allows x up to 1920 - 1810 = 110, so the
  // window moves left from 600. A screen 1600 wide can't hold 1810.
  expect(widened(bounds, screen)).toEqual({ ...bounds, x: 110, width: 1810 });
  expect(widened(bounds, { ...screen, width: 1600 })).toBeUndefined();

  const { shell, window } = start();
  window.setBounds(bounds);
  const panel = (owner: string, open: boolean) => shell.ask(win.setBillsAgentPanel, owner, open);
  // The second owner finds the room already made, so the window grows only once and shrinks when
  // the last owner closes.
  expect([await panel('a', true), await panel('b', true)]).toEqual(['expanded', 'expanded']);
  await panel('a', false);
  expect(window.getBounds().width).toBe(1810);
  await panel('b', false);
  expect(window.getBounds()).toEqual(bounds);

  expect([await panel('', true), window.getBounds()]).toEqual(['overlay', bounds]);

  await panel('a', true);
  // The owners vanish with their page and can't close the panel, so loading resets it.
  window.page.reload();
  expect(window.getBounds()).toEqual(bounds);
  await panel('a', true);
  // 1000 is not the 1810 that the panel set, so closing leaves the user's size alone.
  window.setBounds({ ...bounds, width: 1000 });
  await panel('a', false);
  expect(window.getBounds().width).toBe(1000);
  window.maximize();
  expect([await panel('a', true), window.page.pushed(win.onMaximizedChanged)]).toEqual(['overlay', [true]]);
});
