import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { outsideAddress } from '../outsideAddress.ts';

const OPENERS: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  // Unlike "start" it takes the address as it is, without a shell that could read commands in it.
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Some openers stay for as long as the program that they started. */
const PATIENCE_MS = 3000;

function run([program, ...args]: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program!, args, { stdio: 'ignore', detached: true });
    child.once('error', reject);
    child.once('exit', code => (code ? reject(new Error(`${program} ended with code ${code}`)) : resolve()));
    child.unref();
    setTimeout(resolve, PATIENCE_MS).unref();
  });
}

const open = (what: string) => run([...(OPENERS[process.platform] ?? ['xdg-open']), what]);

export async function openUrl(url: string): Promise<void> {
  await open(outsideAddress(url));
}

export async function openPath(path: string): Promise<string> {
  try {
    await open(path);
    return '';
  } catch (error) {
    return error instanceof Error ? error.message : String(error);
  }
}

export async function revealFile(path: string): Promise<void> {
  if (process.platform === 'darwin') return run(['open', '-R', path]);
  if (process.platform === 'win32') return run(['explorer.exe', `/select,${path}`]).catch(() => {});
  // A comma would begin another file.
  const files = `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`;
  const ask = ['dbus-send', '--session', '--print-reply', '--dest=org.freedesktop.FileManager1'];
  const call = ['/org/freedesktop/FileManager1', 'org.freedesktop.FileManager1.ShowItems', files, 'string:'];
  // Not every desktop has a file manager that selects a file for others.
  return run([...ask, ...call]).catch(() => open(dirname(path)));
}
