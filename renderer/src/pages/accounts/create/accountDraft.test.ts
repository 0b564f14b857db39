import { expect, test } from 'vitest';
import type { ProviderDef } from '#common/accountRecords.ts';
import { type AccountDraft, accountRequest, firstDraft, isComplete } from './accountDraft.ts';

const both = [{ name: 'Global' }, { name: 'China', default: true }];
const definition = (name: string, rest: Partial<ProviderDef> = {}): ProviderDef => ({ name, credFields: [], ...rest });

test.each([
  ['AlibabaCloud', 'zh-TW', both, 'china'],
  ['AlibabaCloud', 'ja', both, 'global'],
  ['AWS', 'zh', both, 'Global'],
  ['Agora', 'en', [{ name: 'east' }, { name: 'west', default: true }], 'west'],
  ['Agora', 'en', [{ name: 'east' }, { name: 'west' }], 'east'],
  ['Custom', 'en', [], ''],
])('an account of %s starts, in %s, in a region that suits both', (type, language, location, expected) => {
  expect(firstDraft(definition(type, { location }), language).location).toBe(expected);
});

test.each([
  [['region', 'service', 'tag'], 'service'],
  [['region', 'project'], 'region'],
  [['tag', 'vtag'], 'total'],
])('of the groupings %j the first is %s', (groups, expected) => {
  expect(firstDraft(definition('AWS', { groups }), 'en').defaultGroupBy).toBe(expected);
});

const cloudflare = definition('Cloudflare', {
  credFields: [{ name: 'token', required: true, type: 'password' }, { name: 'email' }],
});
const accountId = '8F14E45FCEEA167A5A36DEDD4BEA2543';
const source = { billingMode: 'official', cloudflareAccountId: accountId, authMode: 'api-token' } as const;
const azure = definition('Azure');

const filled = (def: ProviderDef, changes: Partial<AccountDraft>): AccountDraft => ({
  ...firstDraft(def, 'en'),
  name: ' Mine ',
  ...changes,
});

test.each<[string, ProviderDef, Partial<AccountDraft>, object]>([
  [
    'an API token has no e-mail address',
    cloudflare,
    { cloudflare: source, credential: { token: ' t ', email: 'old@larkfield.test' } },
    { credential: { token: 't', email: '' }, ext: source },
  ],
  [
    'a scope is sent under its kind',
    azure,
    { azure: { type: 'billing_account', id: ' 7:1 ' } },
    { ext: { billing_account: '7:1' } },
  ],
  ['no scope means any', azure, { azure: { type: 'automatic', id: '' } }, { ext: {} }],
])('%s', (_, def, changes, expected) => {
  const draft = filled(def, changes);
  expect(isComplete(def, draft)).toBe(true);
  expect(accountRequest(def, draft)).toMatchObject({ name: 'Mine', type: def.name, ...expected });
});

test.each<[string, ProviderDef, Partial<AccountDraft>]>([
  ['a name', azure, { name: ' ', azure: { type: 'automatic', id: '' } }],
  ['a scope', azure, { azure: { type: 'subscription', id: ' ' } }],
  ['a credential', cloudflare, { cloudflare: source, credential: { token: ' ' } }],
  [
    'a whole account id',
    cloudflare,
    { cloudflare: { ...source, cloudflareAccountId: accountId.slice(1) }, credential: { token: 't' } },
  ],
  ['an e-mail address', cloudflare, { cloudflare: { ...source, authMode: 'global-key' }, credential: { token: 't' } }],
])('without %s an account is not complete', (_, def, changes) => {
  expect(isComplete(def, filled(def, changes))).toBe(false);
});
