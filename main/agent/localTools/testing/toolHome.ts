import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';
import { eventually } from '../../../eventually.ts';
import { processesWith } from '../../../testing/processesWith.ts';
import { LocalTools, type LocalToolsOptions } from '../localTools.ts';

interface ToolHomeOptions extends Partial<Omit<LocalToolsOptions, 'env' | 'home'>> {
  env?: Record<string, string>;
}

/**
 * A home folder, a PATH and an environment of their own. Programs under test get nothing else: the shell that runs the
 * tests may be signed in to the very tools that they play.
 */
export function toolHome({ env: more, ...options }: ToolHomeOptions = {}) {
  const home = mkdtempSync(join(tmpdir(), 'tesvo-tools-'));
  onTestFinished(async () => {
    // A tool that is still ending would write its folder anew.
    await eventually(() => processesWith(home).length === 0, { within: 3000 });
    rmSync(home, { recursive: true, force: true });
  });

  const file = (path: string, content: string, mode = 0o644) => {
    const full = join(home, path);
    mkdirSync(dirname(full), { recursive: true });
    writeFileSync(full, content);
    chmodSync(full, mode);
    return full;
  };
  /** A program in the home folder; those in "bin" are on the PATH. */
  const script = (path: string, body: string) => file(path, `#!/bin/sh\n${body}\n`, 0o755);

  const separator = options.platform === 'win32' ? ';' : ':';
  const env: NodeJS.ProcessEnv = {
    HOME: home,
    PATH: [join(home, 'bin'), '/usr/bin', '/bin'].join(separator),
    SHELL: script('shell', "printf ''"),
    APPDATA: join(home, 'AppData'),
    LOCALAPPDATA: join(home, 'AppData'),
    ...more,
  };
  const tools = new LocalTools({ packageRoots: [], packaged: false, ...options, env, home });
  return { home, env, tools, file, script, read: (path: string) => readFileSync(join(home, path), 'utf8') };
}
