import { execFile } from 'node:child_process';
import { readdir, readFile, readlink } from 'node:fs/promises';
import { promisify } from 'node:util';

const run = promisify(execFile);

/**
 * Whether a process, with those that it has started, and nobody beside them, takes the connections to a port on
 * 127.0.0.1. Any user of the machine can take a port that was free a moment ago, and would be sent what is meant for the
 * process.
 */
export async function isListening(processId: number, port: number): Promise<boolean> {
  const { platform } = process;
  const isTakenBy =
    platform === 'linux' ? isListeningOnLinux : platform === 'win32' ? isListeningOnWindows : isListeningOnMac;
  return (await isTakenBy([processId], port)) || isTakenBy(await familyOf(processId), port);
}

/** A process and all that came from it. */
async function familyOf(processId: number): Promise<number[]> {
  const family = [processId];
  const pairs = await parentage();
  // The list grows while it is gone through.
  for (const parent of family) family.push(...pairs.filter(pair => pair[1] === parent).map(([id]) => id));
  return family;
}

/** All processes of the machine, each with its parent's id. */
async function parentage(): Promise<(readonly [id: number, parent: number])[]> {
  const question = 'Get-CimInstance Win32_Process | ForEach-Object { "$($_.ProcessId) $($_.ParentProcessId)" }';
  const { stdout } =
    process.platform === 'win32'
      ? await run(system32('WindowsPowerShell\\v1.0\\powershell.exe'), ['-NoProfile', '-Command', question], {
          windowsHide: true,
        })
      : await run('/bin/ps', ['-A', '-o', 'pid=,ppid=']);
  const pairs = stdout.split('\n').map(line => line.trim().split(/\s+/).map(Number));
  return pairs.flatMap(([id, parent]) => (id && parent && id !== parent ? [[id, parent] as const] : []));
}

const system32 = (program: string) => `${process.env['SystemRoot'] ?? 'C:\\Windows'}\\System32\\${program}`;

const LISTENS = '0A';

async function isListeningOnLinux(processIds: readonly number[], port: number): Promise<boolean> {
  const tables = await Promise.all(['tcp', 'tcp6'].map(name => readFile(`/proc/net/${name}`, 'utf8').catch(() => '')));
  const listeners = tables
    .flatMap(table => table.split('\n').slice(1))
    .map(line => line.trim().split(/\s+/))
    .filter(([, local = '', , state]) => state === LISTENS && Number.parseInt(local.split(':')[1]!, 16) === port)
    .map(fields => `socket:[${fields[9]}]`);
  const filesOf = async (id: number) => {
    const folder = `/proc/${id}/fd`;
    return (await readdir(folder).catch(() => [])).map(name => `${folder}/${name}`);
  };
  const files = (await Promise.all(processIds.map(filesOf))).flat();
  const open = await Promise.all(files.map(file => readlink(file).catch(() => '')));
  return listeners.length > 0 && listeners.every(socket => open.includes(socket));
}

/** macOS doesn't let two users listen on one address, so it is enough to look at these processes. */
async function isListeningOnMac(processIds: readonly number[], port: number): Promise<boolean> {
  const question = ['-nP', '-a', '-p', processIds.join(), `-iTCP:${port}`, '-sTCP:LISTEN', '-t'];
  // It fails when it finds nothing.
  const answer = await run('/usr/sbin/lsof', question).catch(() => undefined);
  const owners = answer?.stdout.trim().split(/\s+/).filter(Boolean).map(Number) ?? [];
  return owners.length > 0 && owners.every(owner => processIds.includes(owner));
}

async function isListeningOnWindows(processIds: readonly number[], port: number): Promise<boolean> {
  const { stdout } = await run(system32('netstat.exe'), ['-ano'], { windowsHide: true });
  const owners = stdout
    .split('\n')
    .map(line => line.trim().split(/\s+/))
    // The word for "listening" is translated, but only a listener's other end has the port 0.
    .filter(([kind, local = '', other = '']) => kind === 'TCP' && local.endsWith(`:${port}`) && other.endsWith(':0'))
    .map(fields => Number(fields.at(-1)));
  return owners.length > 0 && owners.every(owner => processIds.includes(owner));
}
