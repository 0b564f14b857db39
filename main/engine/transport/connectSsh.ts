import { readFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { AnyAuthMethod, AuthHandlerMiddleware, Client, ConnectConfig, ServerHostKeyAlgorithm } from 'ssh2';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { ROUTE_PORTS } from '#common/workspaceRules.ts';
import { endWhenLost } from './endWhenLost.ts';
import { RouteRefusedError } from './routeErrors.ts';
import { bareHost, hostAndPort, type SocketFactory } from './sockets.ts';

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

async function credentials(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<Partial<ConnectConfig>> {
  switch (proxy.sshAuth ?? 'key') {
    case 'password':
      return { authHandler: passwordOnce(proxy.username ?? '', secrets.password ?? '') };
    case 'agent':
      return { agent: process.env['SSH_AUTH_SOCK'] };
    case 'key':
      return { privateKey: await loadPrivateKey(proxy, secrets), passphrase: secrets.passphrase };
  }
}

/** Sends the password once, in whichever of two ways the server asks for it: each refusal counts against the account. */
function passwordOnce(username: string, password: string): AuthHandlerMiddleware {
  let isSent = false;
  return (left: string[] | null, _isPartlyDone, go) => {
    // The types know no way to give up.
    const next = go as (way: AnyAuthMethod | false) => void;
    // The first question is only which ways there are.
    if (!left) next({ type: 'none', username });
    else if (isSent) next(false);
    else if (left.includes('password')) {
      isSent = true;
      next({ type: 'password', username, password });
    } else if (left.includes('keyboard-interactive')) {
      next({
        type: 'keyboard-interactive',
        username,
        prompt(_name, _instructions, _language, prompts, answer) {
          // Servers may show a text without a question. A second question is for something else.
          answer(prompts.map(() => (isSent ? '' : password)));
          isSent ||= prompts.length > 0;
        },
      });
    } else next(false);
  };
}

/** A server may have a key of each type. */
const KEY_TYPES: ServerHostKeyAlgorithm[][] = [
  ['ssh-ed25519'],
  ['ecdsa-sha2-nistp256', 'ecdsa-sha2-nistp384', 'ecdsa-sha2-nistp521'],
  ['rsa-sha2-512', 'rsa-sha2-256', 'ssh-rsa'],
];
/** The types of pinned keys, once they were found. */
const pinnedTypes = new Map<string, ServerHostKeyAlgorithm[]>();

/**
 * Logs in. A pinned host key must match; without a pin the first key seen is trusted. A server with a new key beside the
 * pinned one shows the new one, and is asked for the others before it counts as another server.
 */
export async function connectSsh(proxy: WorkspaceProxy, secrets: ProxySecrets): Promise<SshSession> {
  const pinned = proxy.hostFingerprint;
  const login = await credentials(proxy, secrets);
  const known = pinned && pinnedTypes.get(pinned);
  const seen = new Set<string>();
  let failure: unknown;
  for (const types of [known || undefined, ...(pinned ? KEY_TYPES : [])]) {
    let isOtherKey = false;
    const verify = (fingerprint: string) => {
      seen.add(fingerprint);
      isOtherKey = !!pinned && pinned !== fingerprint;
      return !isOtherKey;
    };
    try {
      const session = await logIn(proxy, login, verify, types);
      if (pinned && types) pinnedTypes.set(pinned, types);
      return session;
    } catch (error) {
      // Asked for one type of key, a server may lack it.
      const lacksType = types !== undefined && (error as { level?: string }).level === 'handshake';
      if (!isOtherKey && !lacksType) throw explain(error, proxy);
      failure = error;
    }
  }
  if (seen.size === 0) throw failure;
  throw new RouteRefusedError(
    `The SSH server ${nameOf(proxy)} shows another host key than before (SHA-256 ${[...seen][0]}). It may have been ` +
      'set up anew, or somebody else answers in its place. Ask whoever runs it; if the new key is right, enter the ' +
      "server's address anew in the connection settings.",
  );
}

const nameOf = ({ host = '', port }: WorkspaceProxy) => hostAndPort(host, port || ROUTE_PORTS.ssh);

/** The library tells these apart by their texts alone. */
const KEY_PROBLEMS: [RegExp, string][] = [
  [/no passphrase given/, 'The SSH key is protected. Enter its passphrase.'],
  [/bad passphrase/, "The passphrase doesn't fit the SSH key."],
  [/^Cannot parse privateKey/, "The SSH key can't be read. Choose the file of a private key."],
];

function explain(error: unknown, proxy: WorkspaceProxy): unknown {
  const { message } = error as Error;
  const problem = KEY_PROBLEMS.find(([pattern]) => pattern.test(message))?.[1];
  if (problem) return new RouteRefusedError(problem, { cause: error });
  if (message === 'Connection lost before handshake') {
    const text = `No SSH server answers at ${nameOf(proxy)}: the connection was closed before the login. Check host and port.`;
    return new Error(text, { cause: error });
  }
  if ((error as { level?: string }).level !== 'client-authentication') return error;
  const text = `The SSH server ${nameOf(proxy)} refused the login. Check the user name and the password or key.`;
  return new RouteRefusedError(text, { cause: error });
}

async function logIn(
  proxy: WorkspaceProxy,
  login: Partial<ConnectConfig>,
  verify: (fingerprint: string) => boolean,
  serverHostKey: ServerHostKeyAlgorithm[] | undefined,
): Promise<SshSession> {
  const ssh2 = await import('ssh2');
  const client = new ssh2.Client();
  let fingerprint = '';
  const socket = connect({ host: bareHost(proxy.host ?? ''), port: proxy.port || ROUTE_PORTS.ssh });
  socket.setMaxListeners(0).once('connect', () => endWhenLost(socket));
  await new Promise<void>((resolve, reject) => {
    client.on('ready', resolve);
    // It stays for the session's life: an error that nobody hears would end the host.
    client.on('error', reject);
    client.on('close', () => reject(new Error('The SSH server closed the connection')));
    client.connect({
      ...login,
      ...(serverHostKey && { algorithms: { serverHostKey } }),
      sock: socket,
      username: proxy.username,
      readyTimeout: HANDSHAKE_TIMEOUT_MS,
      keepaliveInterval: KEEP_ALIVE_MS,
      keepaliveCountMax: KEEP_ALIVES_UNANSWERED,
      hostHash: 'sha256',
      hostVerifier: (seen: string) => {
        fingerprint = seen.toLowerCase();
        return verify(fingerprint);
      },
    });
    // Requests are small: each would wait for the answer to the one before.
    client.setNoDelay(true);
  }).catch((error: unknown) => {
    client.destroy();
    throw error;
  });
  return sessionOver(client, fingerprint);
}

function sessionOver(client: Client, fingerprint: string): SshSession {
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
