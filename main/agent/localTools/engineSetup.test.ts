/*
 * Tests installing, signing in and verifying with small shell scripts in place of the real tools,
 * terminals and login shell. `toolHome` gives each test a home folder and an environment of its
 * own, and the scripts write what they were asked into that home, where the tests read it. Pages
 * and files that would open on the desktop are recorded instead. Several scripts sleep or ignore
 * signals on purpose, to show that the host neither blocks nor waits for them.
 */
import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import { EngineSetup } from './engineSetup.ts';
import { probe } from './probe.ts';
import { toolHome } from './testing/toolHome.ts';

/**
 * The home also serves as the temporary folder, so sign-in scripts can be found there. `openPath`
 * answers an empty text, which means success.
 */
function start(options?: Parameters<typeof toolHome>[0]) {
  const place = toolHome(options);
  const opened: string[] = [];
  const openers = {
    openUrl: async (url: string) => void opened.push(url),
    openPath: async (path: string) => (opened.push(path), ''),
  };
  return { ...place, opened, setup: new EngineSetup(place.tools, openers, place.home) };
}

describe('sign-in command', () => {
  test.each([
    { case: 'on the PATH', program: 'bin/codex', command: (path: string) => `${path} login` },
    {
      case: 'in a folder with a blank',
      program: "my tool's/codex",
      // A quote within single quotes must close them, add an escaped quote and open them again: my
      // tool's becomes 'my tool'\''s'.
      command: (path: string) => `'${path.replace("'", String.raw`'\''`)}' login`,
    },
  ])('Codex $case', ({ program, command }) => {
    const { env, setup, script } = start();
    const path = script(program, 'exit 0');
    env.QAN_CODEX_PATH = path;
    expect(setup.loginCommand('codex')).toBe(command(path));
  });

  test('a tool that no PATH names is called by its full path, and one that is nowhere by its name', () => {
    const { env, tools, setup, file } = start({ platform: 'win32' });
    // With no path found, the bare name is the best that can be shown. Claude gets no subcommand,
    // unlike Codex.
    expect(setup.loginCommand('codex')).toBe('codex login');
    expect(setup.loginCommand('claude')).toBe('claude');
    env.QAN_CLAUDE_PATH = file('only here/claude.exe', '');
    // The failed lookups above are remembered, so the new path is seen only after a refresh.
    tools.refreshCliDetection();
    expect(setup.loginCommand('claude')).toBe(`"${env.QAN_CLAUDE_PATH}"`);
  });
});

describe('sign-in in a terminal', () => {
  // Stands in for a terminal: it writes its arguments with a bar after each, so that the file
  // shows where one ends and the next begins.
  const NOTE = 'printf "%s|" "$@" > "$HOME/asked"';

  test.each([
    { platform: 'linux', terminal: 'x-terminal-emulator', asked: (path: string) => `-e|${path} login|` },
    {
      platform: 'darwin',
      terminal: 'open',
      // Here the terminal is given a script file to open, not the command itself.
      asked: (_: string, home: string) => `-a|Terminal|${home}/tesvo-relogin-codex.command|`,
    },
    { platform: 'win32', terminal: 'cmd', asked: (path: string) => `/d|/s|/c|"start "" cmd /s /k "${path} login""|` },
  ] as const)('on $platform', async ({ platform, terminal, asked }) => {
    const { home, env, setup, script, read } = start({ platform });
    // The path is looked up by the system that runs the test.
    if (platform === 'win32') env.PATH = `${join(home, 'bin')}:/usr/bin:/bin`;
    script(`bin/${terminal}`, NOTE);
    env.QAN_CODEX_PATH = script('codex', 'exit 0');
    expect(await setup.launchEngineLogin('codex')).toEqual({ ok: true });
    // The terminal runs detached, so the launch can answer before the file is written.
    await vi.waitFor(() => expect(read('asked')).toBe(asked(env.QAN_CODEX_PATH!, home)));
    if (platform !== 'darwin') return;
    expect(read('tesvo-relogin-codex.command')).toBe(`#!/bin/bash\nclear\n${env.QAN_CODEX_PATH} login\n`);
    // The mask removes the bits for the file type and leaves the permissions. The script must be
    // executable for Terminal to run it.
    expect(statSync(join(home, 'tesvo-relogin-codex.command')).mode & 0o777).toBe(0o755);
  });

  test('what is signed in by then is seen, also when it was not expired', async () => {
    const { setup, tools, file, script } = start();
    script('bin/codex', 'exit 0');
    // This first look stores "not signed in", so the recheck below must look anew to notice the
    // file.
    expect(tools.detectCodex().loggedIn).toBe(false);
    file('.codex/auth.json', '{}');
    expect(await setup.recheckEngineLogin('codex')).toBe(true);
    // The file is still there, so the mark alone would make the answer false; the recheck has to
    // clear it.
    tools.markSessionExpired('codex');
    expect(await setup.recheckEngineLogin('codex')).toBe(true);
  });
});

describe('sign-in to CodeBuddy', () => {
  test('takes over a sign-in that the tool finds, and keeps its settings', async () => {
    const { home, setup, file, script, read } = start();
    file('.codebuddy/settings.json', '{"theme":"dark","trustedDirectories":["/a",7]}');
    script(
      'bin/codebuddy',
      'pwd > "$HOME/where"; mkdir -p "$HOME/.codebuddy/local_storage"; ' +
        'echo "[{\\"userId\\":\\"$*\\"}]" > "$HOME/.codebuddy/local_storage/x.info"; exec sleep 20',
    );
    expect(await setup.loginLocalEngine('codebuddy')).toEqual({ ok: true });
    const folder = join(home, '.local/share/tesvo/workbuddy-login');
    expect(read('where').trim()).toBe(folder);
    expect(read('.codebuddy/local_storage/x.info')).toContain('--serve --port 0');
    // The theme survives, the 7 is dropped for not being a text, and the folder is added at the
    // end.
    expect(JSON.parse(read('.codebuddy/settings.json'))).toEqual({ theme: 'dark', trustedDirectories: ['/a', folder] });
  });

  test('else opens the tool for the user, with settings that could not be read kept aside', async () => {
    const { home, opened, setup, file, script, read } = start({ platform: 'darwin' });
    file('.codebuddy/settings.json', '{ "theme": ');
    // Exiting at once ends the wait for a takeover, so the test goes on to the terminal without
    // using up the time limit.
    script('bin/codebuddy', 'exit 1');
    expect(await setup.loginLocalEngine('codebuddy')).toEqual({ ok: true });
    expect(read('.codebuddy/settings.json.unreadable')).toBe('{ "theme": ');
    // One entry means that the script was opened and the guide wasn't.
    expect(opened).toHaveLength(1);
    const folder = readdirSync(home).find(name => name.startsWith('tesvo-codebuddy-login-'))!;
    expect(opened[0]).toBe(join(home, folder, 'WorkBuddy Login.command'));
    expect(read(`${folder}/WorkBuddy Login.command`)).toContain(`\n'${home}/bin/codebuddy'\n`);
  });

  test('needs the tool', async () => {
    const { home, setup } = start({ platform: 'win32' });
    const error = 'Install the WorkBuddy connection component first.';
    expect(await setup.loginLocalEngine('codebuddy')).toEqual({ ok: false, error });
    // The missing tool is noticed before the login folder is prepared, so no settings are written
    // for it.
    expect(existsSync(join(home, '.codebuddy'))).toBe(false);
  });
});

test.each([
  { act: 'verification', run: (setup: EngineSetup) => setup.verifyLocalEngine('codebuddy') },
  { act: 'sign-in', run: (setup: EngineSetup) => setup.loginLocalEngine('codebuddy') },
])('the host works on while a $act looks for the tool', async ({ run }) => {
  const { home, setup, script, file } = start();
  file('.codebuddy/local_storage/x.info', '[{"userId":"7"}]');
  script('only-in-shell/codebuddy', 'exit 0');
  // The shell ends well only if the host gets to write the file.
  script('shell', `while [ ! -e "$HOME/go" ]; do sleep 0.02; done; printf '%s\\0' 'PATH=${home}/only-in-shell:/bin'`);
  setTimeout(() => file('go', ''), 50);
  expect(await run(setup)).toEqual({ ok: true });
});

describe('verification', () => {
  // Acts as Codex by its arguments: the version check passes, while the sign-in status and the
  // server do what the case asks.
  const codex = (status: string, server: string) =>
    `case "$*" in --version) exit 0;; "login status") ${status};; app-server) ${server};; esac`;
  // Before the answer with id 1 come a line that isn't JSON and an answer with another id; both
  // must be skipped. The script then keeps running, so the probe can't rely on its exit.
  const ANSWER = `read -r hello; echo starting; echo '{"id":2,"result":1}'; echo '{"id":1,"result":{}}'; exec sleep 20`;

  test.each([
    { case: 'works', body: codex('[ -z "$OPENAI_API_KEY" ]', ANSWER), result: { ok: true } },
    {
      case: 'is not signed in',
      body: codex('echo "no sign-in, Bearer abc" >&2; exit 3', ANSWER),
      result: { ok: false, error: 'CLI exited (3). no sign-in, [redacted]' },
    },
    {
      case: 'refuses to start',
      body: codex('exit 0', `read -r hello; echo '{"id":1,"error":{"message":"no"}}'`),
      result: { ok: false, error: 'CLI initialization failed.' },
    },
    {
      case: 'ends without an answer',
      body: codex('exit 0', 'exit 0'),
      result: { ok: false, error: 'CLI exited (0).' },
    },
  ])('Codex $case', async ({ body, result }) => {
    // The first case passes just if this key is blanked for the status check, as its script tests
    // for an empty variable.
    const { setup, tools, script, file } = start({ env: { OPENAI_API_KEY: 'of the host' } });
    script('bin/codex', body);
    file('.codex/auth.json', '{}');
    tools.markSessionExpired('codex');
    expect(await setup.verifyLocalEngine('codex')).toEqual(result);
    // The mark set above goes once the status check passes, even if the server then fails. So "CLI
    // initialization failed." leaves the tool signed in, and "no sign-in" doesn't.
    expect(tools.detectCodex().loggedIn).toBe(!result.error?.includes('no sign-in'));
  });

  test('a tool that hangs, prints no end or is missing fails in time', async () => {
    const { env, tools, script } = start();
    const ask = (path: string, handshake: boolean) =>
      probe(tools.command(path, []), { env, handshake, timeLimit: 1500 });
    // The first ignores the polite signal and sleeps far beyond the limit, the second prints
    // without ever ending a line, and the third doesn't exist. They run together, so the test
    // takes about as long as the slowest.
    const [hanging, endless, missing] = await Promise.all([
      ask(script('hanging', "trap '' TERM; sleep 20"), false),
      ask(script('endless', 'exec tr "\\0" x < /dev/zero'), true),
      ask('/nowhere/tool', true),
    ]);
    expect(hanging).toEqual({ ok: false, error: 'CLI verification timed out.' });
    expect(endless).toEqual({ ok: false, error: 'Invalid CLI handshake response.' });
    expect(missing).toEqual({ ok: false, error: 'spawn /nowhere/tool ENOENT' });
  });
});

test('guides and usage pages open in the browser; Codex has no usage page', async () => {
  const { opened, setup } = start();
  expect(await setup.installLocalEngine('codex')).toEqual({ ok: true });
  expect(await setup.openLocalEngineUsage('codebuddy')).toEqual({ ok: true });
  expect(await setup.openLocalEngineUsage('codex')).toEqual({ ok: false, error: 'Unsupported local engine: codex' });
  // Three calls but two pages: the refused one opened nothing.
  expect(opened.map(page => new URL(page).pathname)).toEqual(['/codex/cli', '/profile/plans-usage']);
});
