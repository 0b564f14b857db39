/*
 * Runs the workspace store and the secret store against real files in the fake shell's user data
 * folder. Each test calls openStore once, which prepares the folder and hands back the exports of
 * both modules as one object. `shell` is shared with the path helpers and with the cleanup, so a
 * test has to open its store before it uses either.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FakeShell } from '../testing/fakeShell.ts';

// The store reads its file once, so every test gets a store of its own.
let shell: FakeShell;
const folder = () => join(shell.userData, 'workspace');
const file = () => join(folder(), 'workspaces.json');

/**
 * Without content no file is written, as at a first start. A string is written as it is, which
 * allows broken JSON; anything else is serialised.
 */
async function openStore(content?: unknown, secretsAvailable?: boolean) {
  // Has to come before the imports below: without it they would return the modules of the test
  // before, with the list already loaded.
  vi.resetModules();
  const { startFakeShell } = await import('../testing/fakeShell.ts');
  shell = startFakeShell({ secretsAvailable });
  if (content !== undefined) {
    mkdirSync(folder());
    writeFileSync(file(), typeof content === 'string' ? content : JSON.stringify(content));
  }
  return { ...(await import('./workspaceStore.ts')), ...(await import('./workspaceSecrets.ts')) };
}

beforeEach(() => {
  // Damaged files and failed saves are logged by the store, and some tests provoke them on
  // purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(shell.userData, { recursive: true, force: true });
});

const LOCAL = { id: 'local', name: 'Local', type: 'local' };
const REMOTE = { id: 'r', name: 'R', type: 'remote', baseUrl: 'http://r' };

// In the last case "x" has the local type but not the local id and "y" an unknown type, so both
// are dropped. "gone" then matches no record, and the last used id falls back to "local".
test.each([
  ['no file', undefined, [LOCAL], 'local'],
  [
    'an old local name',
    { workspaces: [REMOTE, { ...LOCAL, name: '本地', kept: 1 }], activeWorkspaceId: 'r' },
    [{ ...LOCAL, kept: 1 }, REMOTE],
    'r',
  ],
  [
    'foreign records',
    { workspaces: [{ ...LOCAL, id: 'x' }, { id: 'y', type: 'odd' }, REMOTE], activeWorkspaceId: 'gone' },
    [LOCAL, REMOTE],
    'local',
  ],
])('%s: the local workspace stands first, the known ones follow', async (_case, content, list, lastUsed) => {
  const store = await openStore(content);
  expect(store.listWorkspaces()).toEqual(list);
  expect(store.getLastUsedWorkspaceId()).toBe(lastUsed);
});

test('a damaged file is kept aside', async () => {
  const text = '{"workspaces": [{"id"';
  const store = await openStore(text);
  expect(store.listWorkspaces()).toEqual([LOCAL]);
  // Selecting saves the list over the damaged file, so by then the old text must stand beside it.
  store.setActiveWorkspaceId('local');
  expect(readFileSync(`${file()}.unreadable`, 'utf8')).toBe(text);
  expect(JSON.parse(readFileSync(file(), 'utf8'))).toEqual({ workspaces: [LOCAL], activeWorkspaceId: 'local' });
});

test('what can’t be saved is refused, and the workspace can be used all the same', async () => {
  const store = await openStore({ workspaces: [LOCAL, REMOTE], activeWorkspaceId: 'local' });
  // Loads the list into memory while the file exists. The store reads it lazily, and after the
  // removal it would find only the local workspace.
  store.listWorkspaces();
  rmSync(folder(), { recursive: true });
  // No folder can be made behind a broken link.
  symlinkSync(join(shell.userData, 'missing', 'disk'), folder());
  expect(() => store.addWorkspace({ name: 'W' })).toThrow();
  expect(() => store.updateWorkspace('r', { name: 'W' })).toThrow();
  expect(() => store.removeWorkspace('r')).toThrow();
  // A commit replaces the list in memory only after writing, so the three refused changes left no
  // trace.
  expect(store.listWorkspaces()).toEqual([LOCAL, REMOTE]);
  // Selecting is the exception: a failed save is logged, and the choice holds for this run.
  expect(store.setActiveWorkspaceId('r')).toBe(true);
  expect(store.getActiveWorkspace()).toEqual(REMOTE);
});

test('workspaces are added, changed and removed; the local one only takes a name', async () => {
  const store = await openStore();
  // The given id and type lose to those that the store sets, while readOnly is a default that the
  // input may override, as the next workspace does.
  const remote = store.addWorkspace({ name: 'R', id: 'mine', type: 'local', preset: 'custom' });
  expect(remote).toMatchObject({
    type: 'remote',
    readOnly: true,
    preset: 'custom',
    id: expect.stringMatching(/^[\da-f-]{36}$/),
  });
  expect(store.addWorkspace({ name: 'W', readOnly: false }).readOnly).toBe(false);
  // An empty name falls back to the old one, and the address is ignored for the local workspace.
  store.updateWorkspace('local', { name: '', baseUrl: 'http://x' });
  store.updateWorkspace(remote.id, { proxy: { kind: 'ssh' } });
  expect(store.getWorkspace('local')).toEqual(LOCAL);
  expect(store.getWorkspace(remote.id)).toMatchObject({ name: 'R', proxy: { kind: 'ssh' } });

  expect(store.setActiveWorkspaceId('unknown')).toBe(false);
  expect(store.setActiveWorkspaceId(remote.id)).toBe(true);
  expect(store.removeWorkspace('local')).toBeNull();
  expect(store.removeWorkspace(remote.id)).toBe(remote.id);
  // Removing the selected workspace empties the selection. The active workspace then falls back to
  // the local one, and so does the last used id, whose record is gone.
  expect([store.getActiveWorkspaceId(), store.getActiveWorkspace(), store.getLastUsedWorkspaceId()]).toEqual([
    '',
    LOCAL,
    'local',
  ]);
});

// The server is kind, host and port. A new user name therefore keeps "old", while port 2222
// instead of 22 loses it. An empty fingerprint counts as mentioned, so the old one isn't carried
// over.
test.each([
  { case: 'another user', change: { username: 'ann' }, pin: 'old' },
  { case: 'another server', change: { port: 2222 }, pin: undefined },
  { case: 'a key that a test has seen', change: { hostFingerprint: 'new' }, pin: 'new' },
  { case: 'a pin that was taken back', change: { hostFingerprint: '' }, pin: undefined },
])('a route saved with $case is pinned to $pin', async ({ change, pin }) => {
  const store = await openStore();
  const proxy = { kind: 'ssh', host: 'bastion', port: 22 } as const;
  const { id } = store.addSharedWorkspace('S', {} as never, { ...proxy, hostFingerprint: 'old' });
  store.updateWorkspace(id, { proxy: { ...proxy, ...change } });
  // toEqual treats an undefined member like an absent one, so an expected pin of undefined matches
  // a route without a pin.
  expect(store.getWorkspace(id)!.proxy).toEqual({ ...proxy, ...change, hostFingerprint: pin });
});

test('route secrets: absent keeps, empty deletes, and no file holds them in the clear', async () => {
  const store = await openStore();
  const secretFile = () => join(shell.userData, 'auth', 'proxy-r.dat');
  store.setSecrets('r', { password: 'hunter22', keyContent: 'KEY' });
  // The password isn't mentioned and stays, the passphrase is added, and the empty keyContent
  // removes "KEY".
  store.setSecrets('r', { passphrase: 'words', keyContent: '' });
  expect(store.getSecrets('r')).toEqual({ password: 'hunter22', passphrase: 'words' });
  expect(store.secretFlags('r')).toEqual({ hasPassword: true, hasPassphrase: true, hasKeyContent: false });
  // latin1 maps each byte to one character, so any bytes can be searched for the plain text.
  expect(readFileSync(secretFile(), 'latin1')).not.toContain('hunter22');
  store.setSecrets('r', { password: '', passphrase: '' });
  // With the last member gone the file itself is removed, rather than left holding an empty
  // object.
  expect(() => readFileSync(secretFile())).toThrow('ENOENT');
});

test('without secret storage secrets last as long as the host, and old plain files are still read', async () => {
  const store = await openStore(undefined, false);
  mkdirSync(join(shell.userData, 'auth'));
  writeFileSync(join(shell.userData, 'auth', 'shared-db-old.dat'), 'pässword');
  // The umlaut shows that the plain file is read as UTF-8.
  expect(store.getSharedSecret('db', 'old')).toBe('pässword');
  store.setSharedSecret('login', 'new', 'hunter22');
  expect(store.getSharedSecret('login', 'new')).toBe('hunter22');
  // The new secret could be read back although no file was added for it.
  expect(readdirSync(join(shell.userData, 'auth'))).toEqual(['shared-db-old.dat']);
  store.clearSharedSecrets('new');
  expect(store.getSharedSecret('login', 'new')).toBeNull();
});
