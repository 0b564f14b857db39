/*
 * Logs in to an SSH server and hands out a session that opens sockets to hosts reachable from
 * there. The credentials are gathered first, the host key is checked during the handshake, and
 * only a client that is ready gets wrapped as a session. The kind of error matters to the callers:
 * the dispatcher cache keeps a RouteRefusedError until the user asks again, while after any other
 * error the next request tries anew.
 */
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Client, ConnectConfig } from 'ssh2';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { ROUTE_PORTS } from '#common/workspaceRules.ts';
import { RouteRefusedError } from './routeErrors.ts';
import { bareHost, hostAndPort, type SocketFactory } from './sockets.ts';

const HANDSHAKE_TIMEOUT_MS = 15_000;
const KEEP_ALIVE_MS = 5000;
/**
 * With a probe every 5 seconds and three allowed to go unanswered, a silent server is noticed
 * after some 20 seconds.
 */
const KEEP_ALIVES_UNANSWERED = 3;

/** A logged-in SSH connection. */
export interface SshSession {
  /** The server's host key: SHA-256 in lower-case hexadecimal. */
  fingerprint: string;
  open: SocketFactory;
  close(): void;
  onLost(listener: () => void): void;
}

/**
 * Only a tilde that stands alone or before a slash means the home folder: ~/.ssh/id becomes a path
 * in it, ~bob/key stays as it is.
 */
function expandHome(path: string): string {
  return /^~(?:[/\\]|$)/.test(path) ? join(homedir(), path.slice(1)) : path;
}

/** The stored key, else the one in the route's key file. */
async function loadPrivateKey(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<string | undefined> {
  if (secrets.keyContent) return secrets.keyContent;
  return proxy.sshKeyPath ? readFile(expandHome(proxy.sshKeyPath), 'utf8') : undefined;
}

async function credentials(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<Partial<ConnectConfig>> {
  switch (proxy.sshAuth ?? 'key') {
    case 'password':
      // tryKeyboard lets the library also log in by keyboard-interactive, which connectSsh answers
      // with the same password.
      return { password: secrets.password, tryKeyboard: true };
    case 'agent':
      return { agent: process.env['SSH_AUTH_SOCK'] };
    case 'key':
      return { privateKey: await loadPrivateKey(proxy, secrets), passphrase: secrets.passphrase };
  }
}

/** Logs in. A pinned host key must match; without a pin the first key seen is trusted. */
export async function connectSsh(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<SshSession> {
  const pinned = proxy.hostFingerprint;
  // This comes before there is a client: a key file that can't be read rejects here with its own
  // error, and nothing needs closing.
  const login = await credentials(proxy, secrets);
  const ssh2 = await import('ssh2');
  const client = new ssh2.Client();
  let fingerprint = '';
  // False until a key has been seen, so a connection that fails earlier isn't mistaken for a
  // changed key.
  const isOtherServer = () => !!pinned && !!fingerprint && pinned !== fingerprint;
  await new Promise<void>((resolve, reject) => {
    client.on('ready', resolve);
    // It stays for the session's life: an error that nobody hears would end the host.
    client.on('error', reject);
    client.on('close', () => reject(new Error('The SSH server closed the connection')));
    // Some servers ask for the password in this way alone.
    client.on('keyboard-interactive', (_name, _instructions, _language, prompts, answer) =>
      answer(prompts.map(() => secrets.password ?? '')),
    );
    // An unreadable key makes this call throw at once; inside the promise that becomes a rejection
    // and reaches explain like the other errors.
    client.connect({
      ...login,
      host: bareHost(proxy.host ?? ''),
      port: proxy.port || ROUTE_PORTS.ssh,
      username: proxy.username,
      readyTimeout: HANDSHAKE_TIMEOUT_MS,
      keepaliveInterval: KEEP_ALIVE_MS,
      keepaliveCountMax: KEEP_ALIVES_UNANSWERED,
      hostHash: 'sha256',
      // Runs before the login, so a server with the wrong key gets no password. The fingerprint is
      // stored before the comparison because the catch below asks isOtherServer again, to put the
      // clear message in place of the library's.
      hostVerifier: (seen: string) => {
        fingerprint = seen.toLowerCase();
        return !isOtherServer();
      },
    });
    // Requests are small: each would wait for the answer to the one before.
    client.setNoDelay(true);
  }).catch((error: unknown) => {
    client.destroy();
    throw isOtherServer() ? otherServer(proxy, fingerprint) : explain(error, proxy);
  });
  return sessionOver(client, fingerprint);
}

const otherServer = (proxy: WorkspaceProxy, fingerprint: string) =>
  new RouteRefusedError(
    `The SSH server ${nameOf(proxy)} shows another host key than before (SHA-256 ${fingerprint}). It may have been ` +
      'set up anew, or somebody else answers in its place. Ask whoever runs it; if the new key is right, enter the ' +
      "server's address anew in the connection settings.",
  );

const nameOf = ({ host = '', port }: WorkspaceProxy) => hostAndPort(host, port || ROUTE_PORTS.ssh);

/** The library tells these apart by their texts alone. */
const KEY_PROBLEMS: [RegExp, string][] = [
  [/no passphrase given/, 'The SSH key is protected. Enter its passphrase.'],
  [/bad passphrase/, "The passphrase doesn't fit the SSH key."],
  [/^Cannot parse privateKey/, "The SSH key can't be read. Choose the file of a private key."],
];

function explain(error: unknown, proxy: WorkspaceProxy): unknown {
  const { message } = error as Error;
  // The first match wins, so the general pattern stands last: "Cannot parse privateKey: … no
  // passphrase given" asks for the passphrase, not for another file.
  const problem = KEY_PROBLEMS.find(([pattern]) => pattern.test(message))?.[1];
  if (problem) return new RouteRefusedError(problem, { cause: error });
  if (message === 'Connection lost before handshake') {
    const text = `No SSH server answers at ${nameOf(proxy)}: the connection was closed before the login. Check host and port.`;
    // A plain error, not a refusal: the server may merely be down, and the next request may try
    // again.
    return new Error(text, { cause: error });
  }
  // The library marks a refused login with this level; timeouts and network errors pass through
  // unchanged.
  if ((error as { level?: string }).level !== 'client-authentication') return error;
  const text = `The SSH server ${nameOf(proxy)} refused the login. Check the user name and the password or key.`;
  return new RouteRefusedError(text, { cause: error });
}

function sessionOver(client: Client, fingerprint: string): SshSession {
  // Remembers the loss for listeners that come too late for the event; onLost calls those at once.
  let isLost = false;
  client.once('close', () => (isLost = true));
  return {
    fingerprint,
    // The server makes the connection, so the host is looked up from its side. The first address
    // and port only state an origin.
    open: (host, port) =>
      new Promise((resolve, reject) => {
        // It throws when the connection is gone.
        client.forwardOut('127.0.0.1', 0, bareHost(host), port, (error, channel) =>
          error ? reject(error) : resolve(channel),
        );
      }),
    // Closing on purpose also ends in the close event, so onLost listeners must expect to be
    // called after it.
    close: () => void client.end(),
    onLost(listener) {
      if (isLost) listener();
      else client.once('close', listener);
    },
  };
}
