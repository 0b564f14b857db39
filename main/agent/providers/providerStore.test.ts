/*
 * Runs the provider store against real files in a folder that each test gets anew. Most tests save
 * through one store and read through another that `open` makes on the same folder, so what they
 * see has been through the file. They pin down when a stored key may be reused, what happens when
 * the file can't be read or written, and how addresses and chat models are chosen. The last one
 * follows the demonstration model over several starts.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ProviderConfigInput } from '#bridge/agent.ts';
import { AgentPrefs } from '../dispatch/agentPrefs.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import { addDemoModel, deleteProvider } from './demoProvider.ts';
import { providerBase } from './providerPresets.ts';
import { keyProblem, ProviderStore } from './providerStore.ts';

let shell: FakeShell;
let folder: string;
beforeEach(() => {
  shell = new FakeShell();
  folder = join(shell.userData, 'agent');
  // Keeps expected warnings out of the test output; `restoreAllMocks` brings the real function
  // back.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  // `force` lets this pass when a test has already removed the folder.
  rmSync(shell.userData, { recursive: true, force: true });
});

/** As after a new start of the host. */
const open = () => new ProviderStore(folder, shell.secrets);
/**
 * The padded and the blank model id are deliberate: saving has to trim the one and drop the other.
 */
const config = (fields: Partial<ProviderConfigInput> = {}): ProviderConfigInput => ({
  presetId: 'glm',
  name: '',
  channel: 'openai',
  region: 'intl',
  apiKey: 'sk-one',
  models: [' glm-4.6 ', ''],
  ...fields,
});

test('an edited provider keeps its id, its key and what the edit leaves out', () => {
  // The space and line break around the key are trimmed before its characters are checked, so a
  // key pasted like this is accepted.
  const id = open().saveProvider(config({ apiKey: ' sk-one\n', extra: { region: 'eu', zone: 'a' } }));
  const other = open().saveProvider(config({ presetId: 'minimax' }));
  // The empty key stands for the stored one, as the other channel is on the same host. The blank
  // region overrides 'eu' and is then dropped, while `zone`, which the edit doesn't mention,
  // stays.
  const edit = config({ id, apiKey: '', channel: 'anthropic', baseUrl: ' ', extra: { region: ' ' } });
  expect(open().saveProvider(edit)).toBe(id);
  const store = open();
  expect(store.getProvider(id)).toMatchObject({ apiKey: 'sk-one', channel: 'anthropic', extra: { zone: 'a' } });
  // A saved provider goes to the end of the list, so the edited one now follows the one that was
  // added after it.
  expect(store.listConfiguredProviders().map(({ id: one, name }) => [one, name])).toEqual([
    [other, 'MiniMax'],
    [id, 'Z.ai GLM · Coding Plan'],
  ]);
  expect(JSON.stringify(store.listConfiguredProviders())).not.toContain('sk-one');
  // Encrypted bytes needn't be valid UTF-8; latin1 maps each byte to one character, so the search
  // misses nothing.
  expect(readFileSync(join(folder, 'providers.dat'), 'latin1')).not.toContain('sk-one');
  // An id that the store doesn't know is not taken over; the provider gets a new one.
  expect(store.saveProvider(config({ id: 'gone' }))).not.toBe('gone');
});

// An empty `is` means that the stored key may not go to the edited address, and that saving
// without a new key is refused.
test.each<{ edit: Partial<ProviderConfigInput>; is: string }>([
  { edit: { baseUrl: 'https://api.z.ai/other' }, is: 'sk-one' },
  { edit: { region: 'cn' }, is: '' },
  { edit: { baseUrl: 'https://relay.test' }, is: '' },
  { edit: { baseUrl: 'https://relay.test', apiKey: 'sk-two' }, is: 'sk-two' },
])('a provider edited to $edit is reached with the key "$is"', ({ edit, is }) => {
  const store = open();
  const id = store.saveProvider(config());
  const edited = config({ id, apiKey: '', ...edit });
  expect(store.keyFor(edited)).toBe(is);
  if (!is) expect(() => store.saveProvider(edited)).toThrow('Enter an API key first');
  // Neither asking for the key nor a refused save changes what is stored.
  expect(store.getProvider(id)).toMatchObject({ apiKey: 'sk-one' });
});

// The emoji takes two UTF-16 units. It must be reported whole, not as half a pair.
test.each([
  ['sk-one', undefined],
  ['sk one', '␠'],
  ['sk\none', '␠'],
  ['密钥', '密'],
  ['sk-😀', '😀'],
])('a key such as %j: %j may not stand in it', (key, problem) => {
  expect(keyProblem(key)).toBe(problem);
  if (problem) expect(() => open().saveProvider(config({ apiKey: key }))).toThrow(`BAD_KEY_CHAR:${problem}`);
});

test('a file that cannot be decrypted is kept aside before a new one takes its place', () => {
  const id = open().saveProvider(config());
  const file = join(folder, 'providers.dat');
  const kept = readFileSync(file);
  const decrypt = vi.spyOn(shell.secrets, 'decrypt').mockImplementation(() => {
    throw new Error('The user refused');
  });
  const store = open();
  expect(store.getProvider(id)).toBeUndefined();
  store.saveProvider(config());
  decrypt.mockRestore();
  // The new file starts empty: the unreadable provider is found only in the copy, which must match
  // the old file byte for byte.
  expect(open().listConfiguredProviders()).toHaveLength(1);
  expect(readFileSync(`${file}.unreadable`)).toEqual(kept);
});

test('a key that can’t be saved is refused, not lost at the next start', () => {
  const id = open().saveProvider(config());
  const store = open();
  // This reads the list while the file is still there, so the later count shows what the store
  // holds after the failed writes.
  expect(store.listConfiguredProviders()).toHaveLength(1);
  rmSync(folder, { recursive: true });
  // The link points to a place that doesn't exist, so the folder can be neither used nor created.
  symlinkSync(join(folder, '..', 'missing', 'disk'), folder);
  expect(() => store.saveProvider(config())).toThrow();
  expect(() => store.removeProvider(id)).toThrow();
  expect(store.listConfiguredProviders()).toHaveLength(1);
});

test('without secret storage nothing is written, and a plain file is read', () => {
  mkdirSync(folder);
  vi.spyOn(shell.secrets, 'available').mockReturnValue(false);
  const record = { ...config(), id: 'p', models: ['m'], extra: {}, hasKey: true };
  // This record and the null must be skipped without losing the good one beside them.
  const gone = { ...record, id: 'q', presetId: 'no-longer-offered' };
  writeFileSync(join(folder, 'providers.dat'), JSON.stringify([record, gone, null]));
  const store = open();
  expect(store.listConfiguredProviders().map(({ id }) => id)).toEqual(['p']);
  store.removeProvider('p');
  expect(store.listConfiguredProviders()).toEqual([]);
  // The removal held only in the store that made it. A new one reads the untouched file and finds
  // the provider again.
  expect(open().listConfiguredProviders()).toHaveLength(1);
  rmSync(folder, { recursive: true });
  open().saveProvider(config());
  // Passes whether the folder is absent or was created and left empty.
  expect(existsSync(folder) && readdirSync(folder)).toBeFalsy();
});

test('a chat gets its own model where the provider has it', () => {
  const store = open();
  const id = store.saveProvider(config({ models: ['a', 'b'] }));
  const none = store.saveProvider(config({ models: [] }));
  // 'c' isn't offered and '' names nothing, so both fall back to the first model, 'a'.
  expect([store.resolveModel(id, 'b'), store.resolveModel(id, 'c'), store.resolveModel(id, '')]).toEqual([
    'b',
    'a',
    'a',
  ]);
  // A provider without models has no first one to offer, so the chat's own choice stands.
  expect(store.resolveModel(none, 'c')).toBe('c');
});

test.each([
  [{ presetId: 'glm', channel: 'openai', region: 'cn' }, 'https://open.bigmodel.cn/api/paas/v4'],
  [{ presetId: 'deepseek', channel: 'openai', region: 'cn' }, 'https://api.deepseek.com/v1'],
  // A vendor with a China site alone must not get its key sent elsewhere.
  [{ presetId: 'doubao', channel: 'openai', region: 'intl' }, 'https://ark.cn-beijing.volces.com/api/v3'],
  [{ presetId: 'glm', channel: 'openai', region: 'cn', baseUrl: 'https://own' }, 'https://own'],
  [{ presetId: 'openai', channel: 'openai', region: 'intl' }, undefined],
])('the address of %j is %s', (provider, address) => expect(providerBase(provider)).toBe(address));

test('the demonstration model comes back after every start, unless it was deleted', () => {
  const prefs = new AgentPrefs(folder);
  // Each call stands for a start of the host, with the demonstration server at another address.
  const start = (address: string) => {
    const providers = new ProviderStore(folder, shell.secrets);
    addDemoModel(providers, prefs, address);
    return { providers, found: providers.listConfiguredProviders() };
  };
  start('http://127.0.0.1:1');
  const { providers, found } = start('http://127.0.0.1:2');
  // The second start replaces the entry of the first, so only the new address is left.
  expect(found.map(({ baseUrl }) => baseUrl)).toEqual(['http://127.0.0.1:2']);
  expect(prefs.getDefaults().engine).toBe(found[0]!.id);
  deleteProvider(providers, prefs, found[0]!.id);
  // The deletion is remembered in the preferences, so a further start doesn't add the model again.
  expect(start('http://127.0.0.1:3').found).toEqual([]);
  // New chats don't take what is gone.
  expect(prefs.getDefaults().engine).toBe('claude');
});
