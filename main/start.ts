/*
 * Wires the parts of the host together on the given desktop and brings up the first window. The
 * agent runtime comes before the lifecycle, which asks it what still runs and stops it at the end.
 * Once the desktop is ready, the handlers for the page, the reports and the updates are
 * registered, and then the lifecycle makes the window. It calls back here to prepare a window
 * before its page loads. The demonstration model and the tray are guarded, so their failure is
 * logged and the start goes on.
 */
import { join } from 'node:path';
import { app } from '#bridge/app.ts';
import { reports as reportChannels } from '#bridge/reports.ts';
import { followTimeZone } from '#common/followTimeZone.ts';
import type { DesktopShell, ShellWindow } from '#shell/index.ts';
import { agentRuntime } from './agent/agentRuntime.ts';
import { addDemoModel } from './agent/providers/demoProvider.ts';
import { registerAgentIpc } from './agent/registerAgentIpc.ts';
import { reconcileBootstrapIdentity } from './auth/localSignIn.ts';
import { registerAuthIpc } from './auth/registerAuthIpc.ts';
import { registerBrowserViewIpc, setBrowserViewWindow } from './browserView/registerBrowserViewIpc.ts';
import { setDesktop } from './desktop.ts';
import { registerDiagnosticsIpc } from './diagnostics/registerDiagnosticsIpc.ts';
import { proxyApiRequest } from './engine/apiProxy.ts';
import { localEngine } from './engine/localEngine.ts';
import { untilUserIsServed } from './engine/pageReads.ts';
import { registerApiProxyIpc } from './engine/registerApiProxyIpc.ts';
import { registerLocalEngineIpc } from './engine/registerLocalEngineIpc.ts';
import { getSharedStatus, onSharedIdentityChanged, stopAllShared } from './engine/sharedEngines.ts';
import { clearLeftovers } from './clearLeftovers.ts';
import { connectBridge, push, pushToAll } from './handle.ts';
import { onIdentityChanged, watchIdentity } from './identity.ts';
import { installMainLog } from './log/mainLog.ts';
import { registerNotificationIpc } from './notification/registerNotificationIpc.ts';
import { qanRequest } from './reports/engineReads.ts';
import { registerReportsIpc } from './reports/registerReportsIpc.ts';
import { Reports } from './reports/reports.ts';
import { settings } from './settings.ts';
import { trustSystemAuthorities } from './systemAuthorities.ts';
import { registerDesktopUpdates } from './updates/registerDesktopUpdates.ts';
import { installAppMenu } from './window/installAppMenu.ts';
import { Lifecycle } from './window/lifecycle.ts';
import { installTray } from './window/tray.ts';
import { registerWorkspaceIpc } from './workspace/registerWorkspaceIpc.ts';
import { getActiveWorkspaceId, listWorkspaces } from './workspace/workspaceStore.ts';

/**
 * In bytes: 200 × 1,048,576 = 209,715,200.
 */
const PAGE_CACHE_BYTES = 200 * 1024 * 1024;

/**
 * Starts the host on a desktop. The order counts: the log comes first, one instance alone touches the user's data,
 * and every request is answered before the page exists.
 */
export async function startHost(shell: DesktopShell): Promise<void> {
  setDesktop(shell);
  connectBridge(shell);
  installMainLog();
  // A fault in one task must not take the window and the engines with it.
  process.on('uncaughtException', error => console.error('[host]', error));
  shell.setDiskCacheLimit(PAGE_CACHE_BYTES);
  followTimeZone();

  const agent = agentRuntime(shell);
  const lifecycle = new Lifecycle(shell, {
    hasActiveAgentRuns: () => agent.turns.hasActiveAgentRuns(),
    // The three stop side by side. The chats close only after the turns have stopped, and
    // `finally` closes them even when that stopping fails.
    stopEngines: () => [agent.turns.stop().finally(agent.chats.close), localEngine.stopForGood(), stopAllShared()],
    prepareWindow,
  });
  // The callback serves the first instance when another one starts. In that other one the call
  // answers false, and it leaves here, before handlers, window and clean-up.
  if (!shell.acquireSingleInstance(() => lifecycle.showMainWindow())) {
    shell.quit();
    return;
  }
  await shell.whenReady();
  shell.setWindowsAppId(settings.windowsAppId);

  registerLocalEngineIpc();
  registerAuthIpc();
  registerApiProxyIpc();
  registerWorkspaceIpc();
  registerNotificationIpc();
  registerBrowserViewIpc();
  registerAgentIpc(agent);
  const { demoModel } = settings;
  // Needs both an unpackaged program and the setting: a packaged one skips the model whatever the
  // setting says.
  if (!shell.info.packaged && demoModel)
    attempt('[host] The demonstration model', () => addDemoModel(agent.providers, agent.prefs, demoModel));
  // Not awaited, so the window doesn't wait for the bridge; a failure goes to the log instead of
  // becoming an unhandled rejection.
  agent.bridge.ensureQanBridge().catch((error: unknown) => console.error('[qan-bridge]', error));
  registerDiagnosticsIpc(
    {
      // A function, so that diagnostics read the status at the moment they ask, not the one at the
      // start.
      localEngineStatus: () => localEngine.getStatus(),
      activeWorkspaceId: getActiveWorkspaceId,
      workspaces: listWorkspaces,
      sharedStatus: getSharedStatus,
    },
    () => lifecycle.relaunch(),
  );
  const reports = new Reports({
    // The workspace is passed along with each request, so a read states which one it is for.
    requestIn: workspaceId => qanRequest(request => proxyApiRequest(request, undefined, workspaceId)),
    folder: join(shell.path('userData'), 'reports'),
    activeWorkspaceId: getActiveWorkspaceId,
    untilQuiet: untilUserIsServed,
    notify: () => pushToAll(reportChannels.onChanged),
  });
  registerReportsIpc(reports, {
    getDefaults: () => agent.prefs.getDefaults(),
    listEngines: agent.listEngines,
    completeOnceOn: agent.dispatch.completeOnceOn,
  });
  // `start` runs right here; what it returns is handed to the lifecycle for the time of quitting.
  lifecycle.onQuitting(reports.start());
  registerDesktopUpdates(lifecycle.onQuitting);

  // The listener is in place before the watching begins, or a change reported in between would go
  // unheard.
  onIdentityChanged(adoptIdentity);
  // Before the window, which takes the address along.
  watchIdentity();
  installAppMenu(shell);
  lifecycle.createWindow();
  addTray(shell, lifecycle);
  shell.onActivate(() => lifecycle.showMainWindow());
  // Not awaited: the window is there already, and old files can go in the background. A second
  // instance has returned long before this line.
  void clearLeftovers();
}

/** What the program can do without doesn't keep it from starting. */
function attempt(what: string, start: () => void): void {
  // Catches what is thrown during the call itself, not the later rejection of a promise.
  try {
    start();
  } catch (error) {
    console.error(`${what} could not be prepared:`, error);
  }
}

/** Runs before a new window loads its page. */
function prepareWindow(window: ShellWindow): void {
  setBrowserViewWindow(window);
  // Connections that need them before this wait for them.
  window.onFirstPaint(() => void trustSystemAuthorities());
  // Runs after every load, so a page that was reloaded hears of the engine's state again.
  window.page.onLoaded(() => localEngine.announce());
}

function addTray(shell: DesktopShell, lifecycle: Lifecycle): void {
  const show = () => lifecycle.showMainWindow();
  // When `installTray` throws, `setTray` is not called, and the lifecycle goes on without a tray.
  attempt('[tray] The tray', () =>
    lifecycle.setTray(
      installTray(shell, {
        show,
        settings() {
          // Shown first, since the window may be hidden or minimized and the settings would open
          // unseen.
          show();
          push(app.onOpenSettings);
        },
        quit: () => shell.quit(),
        phase: () => localEngine.getStatus().phase,
        onStatusChanged: localEngine.onStatusChanged,
      }),
    ),
  );
}

/** Engines know the user by an address: when it changes, they meet another user. */
function adoptIdentity(): void {
  const { phase, qanPort } = localEngine.getStatus();
  // The local engine is told only while it runs and has a port. The shared engines hear of the
  // change in either case.
  if (phase === 'running' && qanPort) reconcileBootstrapIdentity(qanPort);
  onSharedIdentityChanged().catch((error: unknown) => console.error('[shared-engine]', error));
}
