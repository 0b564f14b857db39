import { spawn, spawnSync, type SpawnOptions, type SpawnSyncOptions } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { writeFileSafely } from '../../files.ts';
import type { LocalTools } from './localTools.ts';

/** Starts a program that outlives the host. It fails when the program can't be started. */
export async function startDetached(file: string, args: string[], options: SpawnOptions): Promise<void> {
  const child = spawn(file, args, { stdio: 'ignore', detached: true, ...options });
  await once(child, 'spawn');
  child.unref();
}

/** For launchers that are done as soon as they have asked for a window. */
function launch(file: string, args: string[], options: SpawnSyncOptions): void {
  const { error, status } = spawnSync(file, args, { stdio: 'ignore', ...options });
  if (error) throw error;
  if (status !== 0) throw new Error(`${file} exited with code ${status}`);
}

/**
 * Opens a terminal that runs a command. `script` names the file that macOS opens. Answers false when there is no
 * terminal.
 */
export async function runInTerminal(tools: LocalTools, command: string, script: string): Promise<boolean> {
  const env = tools.localEngineEnv();
  if (tools.platform === 'darwin') {
    writeFileSafely(script, `#!/bin/bash\nclear\n${command}\n`, 0o755);
    launch('open', ['-a', 'Terminal', script], { env });
    return true;
  }
  if (tools.platform === 'win32') {
    // Each shell takes off the outer quotes and leaves those of the command.
    const line = `start "" cmd /s /k "${command}"`;
    launch('cmd', ['/d', '/s', '/c', `"${line}"`], { env, windowsVerbatimArguments: true });
    return true;
  }
  const terminal = tools.findExecutable('x-terminal-emulator') ?? tools.findExecutable('gnome-terminal');
  if (!terminal) return false;
  await startDetached(terminal, ['-e', command], { env });
  return true;
}

/** The file of a sign-in that macOS opens; the next sign-in to the same tool writes it anew. */
export const loginScript = (folder: string, id: string): string => join(folder, `tesvo-relogin-${id}.command`);
