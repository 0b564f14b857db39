/*
 * Checks the pure draft functions without rendering anything: what a change of channel keeps and
 * drops, when a draft may be sent, and when a stored key still serves. Small builders make
 * presets, and each table row changes one aspect of a draft that would otherwise pass.
 */
import { expect, test } from 'vitest';
import type { ApiProviderPreset, ProviderChannel } from '#bridge/agent.ts';
import { canSubmit, type ProviderDraft, startCreate, startEdit, switchChannel } from './providerDraft.ts';

const model = { id: 'm', label: 'M' };
/**
 * `rest` comes last and replaces whole properties: passing `endpoints: { cn: … }` also removes the
 * default `intl` address, which the region tests depend on.
 */
const channel = (transport: ProviderChannel['transport'], rest: Partial<ProviderChannel> = {}): ProviderChannel => ({
  transport,
  label: transport,
  endpoints: { intl: `https://${transport}.test` },
  models: [model],
  ...rest,
});
const preset = (...channels: ProviderChannel[]): ApiProviderPreset => ({ id: 'p', name: 'P', logo: 'p', channels });
/**
 * Stands in for the translated default name. It includes the channel's label, so the name differs
 * between channels and a switch can be seen in it.
 */
const nameOf = (_preset: ApiProviderPreset, { label }: ProviderChannel) => `P · ${label}`;

test('another channel takes its own address, site and model; a name and a key that were typed stay', () => {
  // An entry with an empty id is a prompt and not a model. It is placed first to show that it is
  // skipped: the switch must select `m`.
  const prompt = { id: '', label: '(type one)' };
  const vendor = preset(
    channel('anthropic', { endpoints: { cn: 'https://a.cn' } }),
    channel('openai', { endpoints: { intl: 'https://o.test' }, models: [prompt, model] }),
  );
  // The key must outlive the switch and `extra` must not, so both are filled before it.
  const first = { ...startCreate(vendor, nameOf), apiKey: 'k', extra: { region: 'x' } };
  // The first channel has no `intl` address, so the draft starts in `cn`.
  expect(first).toMatchObject({ name: 'P · anthropic', region: 'cn', baseUrl: 'https://a.cn' });
  // `openai` has no `cn` address, so the region moves to `intl`. The name still equals the old
  // channel's default and is replaced by the new default.
  expect(switchChannel(first, vendor, 'openai', nameOf)).toEqual({
    presetId: 'p',
    name: 'P · openai',
    channel: 'openai',
    region: 'intl',
    apiKey: 'k',
    baseUrl: 'https://o.test',
    extra: {},
    models: ['m'],
  });
  // `Mine` differs from the default `P · anthropic`, which marks it as typed by the user.
  expect(switchChannel({ ...first, name: 'Mine' }, vendor, 'openai', nameOf).name).toBe('Mine');
});

const region = [{ key: 'region', label: 'Region', required: true }];
/**
 * The form wants a letter or digit at both ends, so `my-res` passes and `my-` fails although the
 * field is filled.
 */
const resource = [{ key: 'resourceName', label: 'Resource', required: true }];
test.each<{ case: string; of?: ProviderChannel; change?: Partial<ProviderDraft>; is: boolean }>([
  { case: 'all that a vendor needs', change: {}, is: true },
  { case: 'a blank key', change: { apiKey: ' ' }, is: false },
  { case: 'no model', change: { models: [] }, is: false },
  { case: 'no address anywhere', of: channel('openai', { endpoints: {} }), is: false },
  {
    case: "the user's own address",
    of: channel('openai', { endpoints: {} }),
    change: { baseUrl: 'http://x' },
    is: true,
  },
  {
    case: 'a region',
    of: channel('bedrock', { fields: region }),
    change: { extra: { region: ' us-east-1' } },
    is: true,
  },
  {
    case: 'a region in capitals',
    of: channel('bedrock', { fields: region }),
    change: { extra: { region: 'US-EAST-1' } },
    is: false,
  },
  {
    case: 'a resource',
    of: channel('azure', { fields: resource }),
    change: { extra: { resourceName: 'my-res' } },
    is: true,
  },
  {
    case: 'half a resource',
    of: channel('azure', { fields: resource }),
    change: { extra: { resourceName: 'my-' } },
    is: false,
  },
])('$case: can be sent $is', ({ of = channel('openai'), change = {}, is }) => {
  const vendor = preset(of);
  // `change` is spread last so that a row can override even the key. A blank key fails here
  // because a draft without an id has no stored key to fall back on, while the space before
  // `us-east-1` is trimmed before the form is tested.
  expect(canSubmit({ ...startCreate(vendor, nameOf), apiKey: 'k', ...change }, vendor)).toBe(is);
});

test.each<{ case: string; change: Partial<ProviderDraft>; is: boolean }>([
  { case: 'another path', change: { baseUrl: 'https://openai.test/v2' }, is: true },
  { case: 'no address of its own', change: { baseUrl: '' }, is: true },
  { case: 'another host', change: { baseUrl: 'https://relay.test' }, is: false },
  { case: 'another host, and its key', change: { baseUrl: 'https://relay.test', apiKey: 'k' }, is: true },
])('a stored provider with $case: the stored key will do = $is', ({ change, is }) => {
  const vendor = preset(channel('openai'));
  const stored = { id: 'x', presetId: 'p', name: 'N', channel: 'openai', region: 'intl', models: ['m'] } as const;
  // The key's owner is fixed here, from the stored address, before the row's change is applied.
  // With the order reversed, the changed host would count as the owner and no row could fail.
  const draft = startEdit(vendor, { ...stored, models: ['m'], extra: {}, hasKey: true });
  expect(canSubmit({ ...draft, ...change }, vendor)).toBe(is);
});
