import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { bareHost, type SocketFactory } from './sockets.ts';

const HANDSHAKE_TIMEOUT_MS = 15_000;
const KEEP_ALIVE_MS = 5000;
const KEEP_ALIVES_UNANSWERED = 3;

/** A logged-in SSH connection. */
export interface SshSession {
  /** The server's host key: SHA-256 in lower-case hexadecimal. */
  fingerprint: string;
  open: SocketFactory;
  close(): void;
  onLost(listener: () => void): void;
}

function expandHome(path: string): string {
  return /^~(?:[/\\]|$)/.test(path) ? join(homedir(), path.slice(1)) : path;
}

/** The stored key, else the one in the route's key file. */
async function loadPrivateKey(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<string | undefined> {
  if (secrets.keyContent) return secrets.keyContent;
  return proxy.sshKeyPath ? readFile(expandHome(proxy.sshKeyPath), 'utf8') : undefined;
}

async function credentials(proxy: WorkspaceProxy, secrets: ProxySecrets) {
  switch (proxy.sshAuth ?? 'key') {
    case 'password':
      return { password: secrets.password };
    case 'agent':
      return { agent: process.env['SSH_AUTH_SOCK'] };
    case 'key':
      return { privateKey: await loadPrivateKey(proxy, secrets), passphrase: secrets.passphrase };
  }
}

/** Logs in. A pinned host key must match; without a pin the first key seen is trusted. */
export async function connectSsh(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<SshSession> {
  const [{ Client }, login] = await Promise.all([import('ssh2'), credentials(proxy, secrets)]);
  const client = new Client();
  let fingerprint = '';
  await new Promise<void>((resolve, reject) => {
    client.on('ready', resolve);
    // It stays for the session's life: an error that nobody hears would end the host.
    client.on('error', reject);
    client.on('close', () => reject(new Error('The SSH server closed the connection')));
    client.connect({
      ...login,
      host: bareHost(proxy.host ?? ''),
      port: proxy.port || 22,
      username: proxy.username,
      readyTimeout: HANDSHAKE_TIMEOUT_MS,
      keepaliveInterval: KEEP_ALIVE_MS,
      keepaliveCountMax: KEEP_ALIVES_UNANSWERED,
      hostHash: 'sha256',
      hostVerifier: (seen: string) => {
        fingerprint = seen.toLowerCase();
        return !proxy.hostFingerprint || proxy.hostFingerprint === fingerprint;
      },
    });
    // Requests are small: each would wait for the answer to the one before.
    client.setNoDelay(true);
  }).catch((error: unknown) => {
    client.destroy();
    throw error;
  });

  let isLost = false;
  client.once('close', () => (isLost = true));
  return {
    fingerprint,
    open: (host, port) =>
      new Promise((resolve, reject) => {
        // It throws when the connection is gone.
        client.forwardOut('127.0.0.1', 0, bareHost(host), port, (error, channel) =>
          error ? reject(error) : resolve(channel),
        );
      }),
    close: () => void client.end(),
    onLost(listener) {
      if (isLost) listener();
      else client.once('close', listener);
    },
  };
}
