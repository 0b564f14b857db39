import { expect, test } from 'vitest';
import type { WorkspaceProxy } from '#bridge/workspace.ts';
import { i18n } from '#page/config/i18n.ts';
import { routeText } from './ConnectionPanel.tsx';
import { isRouteReady, NO_SECRETS, withKind } from './route.ts';
import { sharedPlace } from './WorkspaceTile.tsx';

const ssh: WorkspaceProxy = { kind: 'ssh', host: 'bastion', port: 22, username: 'ops' };

test.each([
  { case: 'no route', proxy: { kind: 'none' } as const, is: true },
  { case: 'a proxy without a login', proxy: { kind: 'http', host: 'proxy', port: 8080 } as const, is: true },
  { case: 'a blank host', proxy: { kind: 'socks5', host: ' ', port: 1080 } as const, is: false },
  { case: 'an emptied port', proxy: { kind: 'http', host: 'proxy', port: 0 } as const, is: false },
  { case: 'a key that isn’t there', proxy: ssh, is: false },
  { case: 'a stored key', proxy: ssh, flags: { ...NO_SECRETS, hasKeyContent: true }, is: true },
  { case: 'a password in place of the key', proxy: ssh, secrets: { password: 'x' }, is: false },
  { case: 'a password', proxy: { ...ssh, sshAuth: 'password' } as const, secrets: { password: 'x' }, is: true },
  { case: 'an agent', proxy: { ...ssh, sshAuth: 'agent' } as const, is: true },
  { case: 'an agent for nobody', proxy: { ...ssh, sshAuth: 'agent', username: '' } as const, is: false },
])('$case: ready = $is', ({ proxy, secrets = {}, flags, is }) => {
  expect(isRouteReady(proxy, secrets, flags)).toBe(is);
});

test('another kind of route has its own port and another server', () => {
  const pinned = { ...ssh, port: 2222, hostFingerprint: 'ab' };
  expect(withKind(pinned, 'http')).toEqual({ ...ssh, kind: 'http', port: 8080 });
});

const sharedDb = { host: 'db', port: 0, user: 'ops', database: 'costs' };
test.each<[WorkspaceProxy, string, string]>([
  [{ kind: 'ssh', host: 'bastion' }, 'SSH bastion:22', 'SSH bastion:22'],
  [{ kind: 'ssh', host: 'bastion', port: 2222, username: 'ops' }, 'SSH ops@bastion:2222', 'SSH bastion:2222'],
  [{ kind: 'ssh', host: 'bastion', enabled: false }, 'Direct connection', 'db:5432'],
  [{ kind: 'http', host: 'proxy' }, 'HTTP proxy', 'db:5432'],
  [{ kind: 'socks5', host: 'proxy', port: 1080 }, 'SOCKS5 proxy:1080', 'db:5432'],
])('%j is told as %s, a database behind it as %s', async (proxy, route, place) => {
  await i18n.changeLanguage('en');
  expect(routeText({ proxy }, i18n.t)).toBe(route);
  expect(sharedPlace({ proxy, sharedDb })).toBe(place);
});
