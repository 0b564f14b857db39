/*
 * Signs the user in to CodeBuddy in two stages. It first lists a private folder as trusted in the
 * tool's settings, then runs the tool there briefly to see whether an existing sign-in is picked
 * up. If not, it opens the tool in a terminal in a way that depends on the platform. An answer of
 * ok then means that the terminal was started, not that the user has signed in.
 */
import { spawn } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import type { PlainResult } from '#bridge/results.ts';
import { eventually } from '../../eventually.ts';
import { readJson, writeFileSafely } from '../../files.ts';
import type { LocalTools } from './localTools.ts';
import { shellQuote } from './shellQuote.ts';
import { startDetached } from './terminals.ts';
import { endTool } from './toolCommand.ts';
import { INSTALL_GUIDES } from './vendorPages.ts';

export interface DesktopOpeners {
  openUrl: (url: string) => Promise<void>;
  /** Answers what went wrong, or an empty text. */
  openPath: (path: string) => Promise<string>;
}

/**
 * With a look every 250, the wait of 3500 has room for about 14 looks.
 */
const REUSE_TIME_LIMIT = 3500;
const POLL_INTERVAL = 250;

/** A folder of ours that the tool trusts, so that signing in begins without questions. */
export function prepareLoginWorkspace(home: string): string {
  const folder = join(home, '.local', 'share', 'tesvo', 'workbuddy-login');
  // `recursive` makes a second call harmless when the folder exists; the mode applies to folders
  // made now.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const file = join(home, '.codebuddy', 'settings.json');
  let settings = readJson(file) as Record<string, unknown>;
  // An array and null are both "object" to typeof, so they need tests of their own. A missing file
  // also ends here, with nothing to copy.
  if (typeof settings !== 'object' || settings === null || Array.isArray(settings)) {
    // The user may still want what can't be read now.
    if (existsSync(file)) copyFileSync(file, `${file}.unreadable`);
    settings = {};
  }
  const { trustedDirectories } = settings;
  // Entries that aren't texts are dropped: ["/a", 7] becomes ["/a", folder].
  const trusted = (Array.isArray(trustedDirectories) ? trustedDirectories : []).filter(
    entry => typeof entry === 'string',
  );
  // Once the folder is listed, the user's file isn't written again.
  if (trusted.includes(folder)) return folder;
  const changed = { ...settings, trustedDirectories: [...trusted, folder] };
  writeFileSafely(file, `${JSON.stringify(changed, null, 2)}\n`, 0o600);
  return folder;
}

/** Started for a moment, the tool takes over the sign-in of the maker's other programs. */
export async function restoreWorkBuddySession(tools: LocalTools, path: string, folder: string): Promise<boolean> {
  // Port 0 lets the system pick a free port.
  const { file, args, shell } = tools.command(path, ['--serve', '--port', '0']);
  const env = tools.localEngineEnv();
  const child = spawn(file, args, { cwd: folder, env, shell, stdio: 'ignore', windowsHide: true });
  let ended = false;
  // Without a listener for 'error', a program that can't be started would throw in the host.
  // Either event ends the wait early.
  child.on('error', () => (ended = true)).on('exit', () => (ended = true));
  const isSignedIn = () => {
    // Detection keeps its answer, so without forgetting it each look would repeat the first.
    tools.forget('codebuddy');
    return tools.detectCodeBuddy().loggedIn;
  };
  try {
    await eventually(() => isSignedIn() || ended, { within: REUSE_TIME_LIMIT, every: POLL_INTERVAL });
    // Looks once more, because the wait also ends when the tool does, and it may have stored a
    // sign-in just before.
    return isSignedIn();
  } finally {
    // The server was started just for this look and must not outlive it, whether the look succeeds
    // or throws.
    endTool(child);
  }
}

const loginScript = (folder: string, path: string) => `#!/bin/zsh
clear
echo
echo '  WorkBuddy sign-in (Chinese mainland)'
echo '  If asked how to log in, choose "Log in via Chinese Site".'
echo '  If your WorkBuddy login was reused automatically, just close this window and verify in Tesvo.'
echo
cd ${shellQuote(folder)}
${shellQuote(path)}
echo
echo 'You can close this window now.'
`;

/** Takes over a sign-in that exists, else opens the tool in a terminal for the user to sign in. */
export async function signInToCodeBuddy(
  tools: LocalTools,
  path: string,
  openers: DesktopOpeners,
  temporaryFolder: string,
): Promise<PlainResult> {
  const folder = prepareLoginWorkspace(tools.home);
  // A failed takeover isn't reported; it counts as no sign-in, and the terminal follows.
  if (await restoreWorkBuddySession(tools, path, folder).catch(() => false)) return { ok: true };

  const env = tools.localEngineEnv();
  if (tools.platform === 'darwin') {
    // A new folder for each attempt keeps scripts apart. Mode 0o700 makes the file executable,
    // which a .command file needs in order to run.
    const script = join(mkdtempSync(join(temporaryFolder, 'tesvo-codebuddy-login-')), 'WorkBuddy Login.command');
    writeFileSafely(script, loginScript(folder, path), 0o700);
    const error = await openers.openPath(script);
    return error ? { ok: false, error } : { ok: true };
  }
  if (tools.platform === 'win32') {
    // `start` takes its first quoted argument as the window title, so an empty one must precede
    // the path. With /s, cmd strips the outermost quotes added below and keeps the inner ones;
    // verbatim arguments stop Node from escaping them.
    const line = `start "" /D "${folder}" "${path}"`;
    await startDetached('cmd.exe', ['/d', '/s', '/c', `"${line}"`], { env, windowsVerbatimArguments: true });
    return { ok: true };
  }
  // Tried in this order, each with its own option for the command to run. One that can't be
  // started gives way to the next.
  for (const [terminal, option] of [
    ['x-terminal-emulator', '-e'],
    ['gnome-terminal', '--'],
    ['konsole', '-e'],
  ] as const) {
    const started = startDetached(terminal, [option, path], { cwd: folder, env });
    if (
      await started.then(
        () => true,
        () => false,
      )
    )
      return { ok: true };
  }
  // No terminal started: the guide opens, and the answer is still a failure that tells the user
  // what to run.
  await openers.openUrl(INSTALL_GUIDES.codebuddy);
  return { ok: false, error: 'Open a terminal and run codebuddy to finish signing in.' };
}
