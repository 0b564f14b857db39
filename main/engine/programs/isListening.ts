import { execFile } from 'node:child_process';
import { readdir, readFile, readlink } from 'node:fs/promises';
import { promisify } from 'node:util';

/**
 * Whether a process, and nobody beside it, takes the connections to a port on 127.0.0.1. Any user of the machine can
 * take a port that was free a moment ago, and would be sent what is meant for the process.
 */
export function isListening(processId: number, port: number): Promise<boolean> {
  if (process.platform === 'linux') return isListeningOnLinux(processId, port);
  return process.platform === 'win32' ? isListeningOnWindows(processId, port) : isListeningOnMac(processId, port);
}

const LISTENS = '0A';

async function isListeningOnLinux(processId: number, port: number): Promise<boolean> {
  const tables = await Promise.all(['tcp', 'tcp6'].map(name => readFile(`/proc/net/${name}`, 'utf8').catch(() => '')));
  const listeners = tables
    .flatMap(table => table.split('\n').slice(1))
    .map(line => line.trim().split(/\s+/))
    .filter(([, local = '', , state]) => state === LISTENS && Number.parseInt(local.split(':')[1]!, 16) === port)
    .map(fields => `socket:[${fields[9]}]`);
  const folder = `/proc/${processId}/fd`;
  const open = await Promise.all((await readdir(folder)).map(name => readlink(`${folder}/${name}`).catch(() => '')));
  return listeners.length > 0 && listeners.every(socket => open.includes(socket));
}

/** macOS doesn't let two users listen on one address, so it is enough to look at this process. */
async function isListeningOnMac(processId: number, port: number): Promise<boolean> {
  const question = ['-nP', '-a', '-p', String(processId), `-iTCP:${port}`, '-sTCP:LISTEN', '-t'];
  // It fails when it finds nothing.
  const answer = await promisify(execFile)('/usr/sbin/lsof', question).catch(() => undefined);
  return answer?.stdout.trim() === String(processId);
}

async function isListeningOnWindows(processId: number, port: number): Promise<boolean> {
  const netstat = `${process.env['SystemRoot'] ?? 'C:\\Windows'}\\System32\\netstat.exe`;
  const { stdout } = await promisify(execFile)(netstat, ['-ano'], { windowsHide: true });
  const owners = stdout
    .split('\n')
    .map(line => line.trim().split(/\s+/))
    // The word for "listening" is translated, but only a listener's other end has the port 0.
    .filter(([kind, local = '', other = '']) => kind === 'TCP' && local.endsWith(`:${port}`) && other.endsWith(':0'))
    .map(fields => Number(fields.at(-1)));
  return owners.length > 0 && owners.every(owner => owner === processId);
}
