/*
 * Tests how tools are found, how their environment is put together, how sign-ins are detected and
 * how secrets are removed from output. Scripts in a temporary home play the login shell and the
 * tools, so results depend on the files each test writes. Findings are remembered between calls,
 * and many tests change a file first and show that the old answer holds until a refresh or a new
 * look. Timings are compared with wide margins, to tell a wait that is cut short from one that
 * isn't.
 */
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import { cliDiagnostic } from './cliDiagnostic.ts';
import { toolHome } from './testing/toolHome.ts';

describe('environment of the tools', () => {
  test("the login shell adds what the host lacks, and the host's own values win", () => {
    const { home, env, tools, script } = toolHome({ env: { EDITOR: 'host' } });
    const codex = script('only-in-shell/codex', 'exit 0');
    // Entries end in a zero byte. TEXT is split at its first equals sign, which leaves a=b as the
    // value; the last two lack a name or an equals sign.
    script('shell', `printf '%s\\0' 'PATH=${home}/only-in-shell:/bin' EDITOR=shell 'TEXT=a=b' =odd none`);

    expect(tools.detectCodex().path).toBe(codex);
    const { PATH, ...rest } = tools.localEngineEnv();
    expect(rest).toMatchObject({ EDITOR: 'host', TEXT: 'a=b', HOME: home });
    expect(Object.keys(rest)).not.toContain('');
    const folders = PATH!.split(':');
    // The shell's folders come before the host's. /bin is in both lists and keeps its earlier
    // place, which the next check for duplicates confirms.
    expect(folders.slice(0, 4)).toEqual([join(home, 'only-in-shell'), '/bin', join(home, 'bin'), '/usr/bin']);
    expect(new Set(folders).size).toBe(folders.length);
    // The merged PATH is for the tools alone; the host's own environment stays as it was.
    expect(env.PATH).not.toContain('only-in-shell');
  });

  test('a login shell that hangs costs three seconds once', () => {
    const { tools, script } = toolHome();
    // Ignoring the polite signal means that the shell must be killed by force.
    script('shell', "trap '' TERM; sleep 30");
    const started = performance.now();
    // Two questions, one wait: were the failure not remembered, the second would wait another
    // three seconds and pass the limit of five.
    expect(tools.loginShellEnv()).toEqual({});
    expect(tools.loginShellPath()).toBe('');
    expect(performance.now() - started).toBeLessThan(5000);
  });

  test('looking again finds the same, and the host works on meanwhile', async () => {
    const { home, env, tools, script, file } = toolHome();
    env.QAN_CLAUDE_PATH = script('claude', `sleep 0.2; echo '{"loggedIn":true}'`);
    env.TESVO_TEST_CLI_MISSING_FILE = file('missing', 'codebuddy');
    const codex = script('only-in-shell/codex', 'exit 0');
    script('shell', `sleep 0.2; printf '%s\\0' 'PATH=${home}/only-in-shell:/bin'`);
    // Counts how often the timer gets its turn. Lookups that blocked the process would leave it
    // near zero, while the sleeps of 0.2 seconds give room for more than ten ticks.
    let worked = 0;
    const work = setInterval(() => (worked += 1), 10);
    // The answer tells whether anything changed: true for the first findings, false when the
    // second look finds the same.
    expect(await tools.lookAgain()).toBe(true);
    clearInterval(work);
    expect(worked).toBeGreaterThan(10);
    expect(await tools.lookAgain()).toBe(false);
    script('claude', 'exit 1');
    // The script fails by now, but these calls answer from the last look and don't run it.
    expect([tools.detectClaude().loggedIn, tools.detectCodex().path]).toEqual([true, codex]);

    // Its files have started something that outlives it.
    script('shell', "trap '' TERM; setsid sleep 30 & sleep 30");
    const started = performance.now();
    expect(await tools.lookAgain()).toBe(true);
    // The sleeper left behind may hold the shell's output open for 30 seconds. Staying under 20
    // shows that the look doesn't wait for that output to close.
    expect(performance.now() - started).toBeLessThan(20_000);
    // Both changes show: the failing script means no sign-in, and without the shell's PATH Codex
    // can't be found.
    expect([tools.detectClaude().loggedIn, tools.detectCodex().path]).toEqual([false, undefined]);
  });

  test('Windows names programs by their endings, and a command file of npm is started without a shell', () => {
    const { home, tools, file } = toolHome({ platform: 'win32', env: { PATHEXT: '.EXE;.CMD' } });
    // A file without one of the endings in PATHEXT is no program on Windows, even under the right
    // name.
    file('bin/codex', 'for another shell');
    expect(tools.findExecutable('codex')).toBeUndefined();

    const shim = file(
      'bin/codex.cmd',
      '@ECHO off\r\nendLocal & goto #_undefined_# 2>NUL || title %COMSPEC% & "%_prog%"  "%dp0%\\node_modules\\codex\\codex.js" %*\r\n',
    );
    expect(tools.findExecutable('codex')).toBe(shim);
    // The script named in the command file doesn't exist yet, so the file itself has to run
    // through a shell, with its path in quotes.
    expect(tools.command(shim, ['app-server'])).toEqual({ file: `"${shim}"`, args: ['app-server'], shell: true });

    const program = file('bin/node_modules/codex/codex.js', '');
    const node = file('AppData/npm/node.exe', '');
    // With both the script and Node present, Node is started directly. The argument "a & b" then
    // arrives whole, where a shell would take the & as the end of a command.
    expect(tools.command(shim, ['a & b'])).toEqual({ file: node, args: [program, 'a & b'], shell: false });
    expect(tools.command(join(home, 'x.exe'), ['y'])).toEqual({ file: join(home, 'x.exe'), args: ['y'], shell: false });
  });
});

describe('detection', () => {
  test('Codex is signed in while it has a sign-in file and no run has said otherwise', () => {
    // Nothing but the home folder is searched there.
    const { tools, file } = toolHome({ platform: 'win32' });
    const missing = 'Codex not found: install it following the official guide, then refresh';
    expect(tools.detectCodex()).toEqual({ installed: false, loggedIn: false, hint: missing });
    file('.codex/auth.json', '{}');
    const path = file('bin/codex.exe', '');
    // Both files are there by now, but the earlier "not found" holds until the refresh.
    expect(tools.detectCodex().hint).toBe(missing);

    tools.refreshCliDetection();
    expect(tools.detectCodex()).toEqual({ installed: true, loggedIn: true, path });
    // The mark outweighs the sign-in file, which is still in place; clearing it is enough to be
    // signed in again.
    tools.markSessionExpired('codex');
    const hint = 'Sign-in expired: click "Re-log in" or run codex login in a terminal';
    expect(tools.detectCodex()).toEqual({ installed: true, loggedIn: false, path, hint });
    tools.clearSessionExpired('codex');
    expect(tools.detectCodex().loggedIn).toBe(true);
  });

  test('Claude Code says itself whether it is signed in', () => {
    const { env, tools, script } = toolHome();
    const ask = (answer: string) => {
      env.QAN_CLAUDE_PATH = script('claude', `[ "$*" = "auth status --json" ] && echo '${answer}'`);
      tools.refreshCliDetection();
      return tools.detectClaude().loggedIn;
    };
    expect(ask('{"loggedIn":true}')).toBe(true);
    // The value must be true itself: a text isn't enough, and neither null nor output that isn't
    // JSON may throw.
    for (const answer of ['{"loggedIn":"yes"}', 'null', 'Welcome!']) expect(ask(answer)).toBe(false);
  });

  test('the Claude Code that comes with the program goes before every other', () => {
    // With no package roots there is nothing shipped to find, so the path from the environment is
    // used.
    const { home, env, tools, file, script } = toolHome({ packageRoots: [] });
    env.QAN_CLAUDE_PATH = script('claude', 'exit 1');
    expect(tools.detectClaude().path).toBe(env.QAN_CLAUDE_PATH);
    // The first root doesn't hold the package and the second does, so the search has to go on past
    // a root without it.
    const own = toolHome({
      packageRoots: [join(home, 'unpacked'), home],
      env: { QAN_CLAUDE_PATH: env.QAN_CLAUDE_PATH },
    });
    // The package's folder carries the platform and the processor, so the test builds the name for
    // the machine it runs on.
    const shipped = file(
      `node_modules/@anthropic-ai/claude-agent-sdk-${process.platform}-${process.arch}/claude`,
      '#!/bin/sh\nexit 1',
      0o755,
    );
    expect(own.tools.detectClaude().path).toBe(shipped);
  });

  test('a damaged sign-in file of CodeBuddy hides no other', () => {
    const { tools, file, script } = toolHome();
    file('.codebuddy/local_storage/a.info', '[{"userId":');
    // Neither null nor a number as user id counts as a sign-in, and the broken file before it must
    // not stop the reading.
    file('.codebuddy/local_storage/b.info', '[null, {"userId": 7}]');
    script('bin/cbc', 'exit 0');
    expect(tools.detectCodeBuddy()).toMatchObject({ installed: true, loggedIn: false });
    // A text as user id in one file is enough, with the other two still there.
    file('.codebuddy/local_storage/c.info', '[{"userId": "u-1"}]');
    tools.refreshCliDetection();
    expect(tools.detectCodeBuddy().loggedIn).toBe(true);
  });

  test('a build that runs from its sources can hide tools', () => {
    const hiding = (packaged: boolean) => {
      const { env, tools, file, script } = toolHome({ packaged });
      // Names may be parted by a comma, a line break or both.
      env.TESVO_TEST_CLI_MISSING_FILE = file('hidden', 'claude,\ncodebuddy');
      script('bin/cbc', 'exit 0');
      return tools.detectCodeBuddy();
    };
    expect(hiding(false)).toEqual({ installed: false, loggedIn: false });
    // A packaged build ignores the list, so the same file hides nothing there.
    expect(hiding(true).installed).toBe(true);
  });
});

// Each row shows where hiding must stop as well as what it covers: "disk-full" holds "sk-" but not
// at the start of a word, and the brace after a setting stays. The last row has 2005 characters;
// the final 1500 are 1495 times x and " end ", and trimming takes the last blank.
test.each([
  { secret: 'bearer token', text: '\x1b[31mfailed\x1b[0m: bearer  ab.c-d_e!', shown: 'failed: [redacted]!' },
  { secret: 'key', text: 'key sk-proj-12.34 of a disk-full task', shown: 'key [redacted] of a disk-full task' },
  { secret: 'JSON member', text: '{"api_key":"a b","region":"eu"}', shown: '{"api_key":[redacted],"region":"eu"}' },
  { secret: 'header', text: 'Authorization: Basic dXNlcjpw, next', shown: 'Authorization: [redacted], next' },
  {
    secret: 'setting',
    text: 'PASSWORD = hunter2 refresh-token=x}',
    shown: 'PASSWORD = [redacted] refresh-token=[redacted]}',
  },
  { secret: 'beginning', text: `${'x'.repeat(2000)} end `, shown: `${'x'.repeat(1495)} end` },
])('what a tool printed is shown without its $secret', ({ text, shown }) => expect(cliDiagnostic(text)).toBe(shown));
