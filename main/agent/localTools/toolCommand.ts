import {
  execFile,
  spawn,
  spawnSync,
  type ChildProcess,
  type SpawnOptionsWithoutStdio,
  type SpawnSyncOptions,
} from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { endWithHost } from '../../endWithHost.ts';

export interface ToolCommand {
  file: string;
  args: string[];
  /** Windows alone starts it, through its command shell: nothing that people or models wrote may be an argument. */
  shell: boolean;
}

/**
 * What npm puts on the PATH of Windows is a command file, which only the command shell starts. The last thing in it is
 * the program that it stands for.
 */
function shimTarget(shim: string): string | undefined {
  let content: string;
  try {
    content = readFileSync(shim, 'utf8');
  } catch {
    return undefined;
  }
  const target = /"%(?:~dp0|dp0%)[\\/]*([^"%]+)"\s+%\*/.exec(content)?.[1];
  if (!target) return undefined;
  const file = join(dirname(shim), ...target.split(/[\\/]/));
  return existsSync(file) ? file : undefined;
}

/** How a tool is started. `findNode` answers the user's own Node.js, for which the tool was installed. */
export function toolCommand(
  path: string,
  args: string[],
  findNode: () => string | undefined,
  platform: NodeJS.Platform = process.platform,
): ToolCommand {
  if (platform !== 'win32' || !/\.(cmd|bat)$/i.test(path)) return { file: path, args, shell: false };
  const target = shimTarget(path);
  if (target && /\.exe$/i.test(target)) return { file: target, args, shell: false };
  const beside = join(dirname(path), 'node.exe');
  const node = target && (existsSync(beside) ? beside : findNode());
  return node ? { file: node, args: [target, ...args], shell: false } : { file: `"${path}"`, args, shell: true };
}

/** Starts a tool with a pipe on each of its three streams. It doesn't outlive the host. */
export function startTool({ file, args, shell }: ToolCommand, options: SpawnOptionsWithoutStdio) {
  const child = spawn(file, args, { windowsHide: true, ...options, shell });
  endWithHost(child);
  return child;
}

const KILL_AFTER = 1000;

/** Ends a tool: after `grace` milliseconds in which it may end by itself, and by force when it doesn't listen. */
export function endTool(child: ChildProcess, grace = 0): void {
  child.stdin?.end();
  if (child.pid === undefined || child.exitCode !== null || child.signalCode !== null) return;
  const ask = setTimeout(() => child.kill(), grace).unref();
  const force = setTimeout(() => child.kill('SIGKILL'), grace + KILL_AFTER).unref();
  child.once('exit', () => {
    clearTimeout(ask);
    clearTimeout(force);
  });
}

/** Runs a tool to its end and answers what it printed. The host stands still meanwhile. */
export function toolOutput(command: ToolCommand, options: SpawnSyncOptions & { timeout: number }): string {
  const { status, signal, stdout, error } = spawnSync(command.file, command.args, {
    stdio: ['ignore', 'pipe', 'ignore'],
    windowsHide: true,
    // A tool that hangs may not listen to a gentler one.
    killSignal: 'SIGKILL',
    ...options,
    shell: command.shell,
    encoding: 'utf8',
  });
  if (error) throw error;
  if (status !== 0) throw new Error(`Exited with ${status === null ? signal : `code ${status}`}`);
  return stdout;
}

/** The same, while the host goes on working. */
export async function askTool(
  { file, args, shell }: ToolCommand,
  options: { env: NodeJS.ProcessEnv; timeout: number },
): Promise<string> {
  const asking = promisify(execFile)(file, args, { ...options, shell, windowsHide: true, killSignal: 'SIGKILL' });
  asking.child.stdin?.end();
  return (await asking).stdout;
}
