import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';

/** Starts a program without a shell. One written in JavaScript or TypeScript runs on the host's own runtime. */
export function spawnProgram(program: string, args: string[], options: SpawnOptions): ChildProcess {
  const hidden = { ...options, windowsHide: true };
  if (!/\.m?[jt]s$/.test(program)) return spawn(program, args, hidden);
  const env = { ...(options.env ?? process.env), ELECTRON_RUN_AS_NODE: '1' };
  return spawn(process.execPath, [program, ...args], { ...hidden, env });
}
