/*
 * Checks how a draft becomes a stored config and back, and what happens to header values when the
 * address changes. The functions are called directly, without a dialog or a host.
 */
import { expect, test } from 'vitest';
import { emptyDraft, toConfig, toDraft, withUrl } from './toolServerDraft.ts';

test('a command is stored with its arguments and secrets as the host starts it, and nothing of the other kind', () => {
  // Three rows leave one entry: names are trimmed, a blank name is dropped, and of two equal names
  // the later wins. Values keep their spaces.
  const env = [
    { k: ' TOKEN ', v: ' old ' },
    { k: ' ', v: 'lost' },
    { k: 'TOKEN', v: ' kept ' },
  ];
  const draft = {
    ...emptyDraft(),
    name: ' My Server ',
    command: ' npx ',
    args: ' -y \t "a  b" ',
    url: 'https://x.test',
    env,
  };
  // Arguments are split at white space alone; quotes don't group, so "a  b" becomes two parts that
  // keep their quote marks.
  const config = toConfig(draft);
  expect(config).toEqual({
    id: '',
    name: 'My Server',
    enabled: true,
    transport: { kind: 'stdio', command: 'npx', args: ['-y', '"a', 'b"'], env: { TOKEN: ' kept ' } },
  });
  expect(toConfig({ ...draft, args: '  ' }).transport).toMatchObject({ args: [] });
  const stored = { ...config, id: 'mcp_1' };
  expect(toConfig(toDraft(stored))).toEqual(stored);
  expect(toConfig({ ...toDraft(stored), kind: 'http', url: ' https://x.test/mcp ' }).transport).toEqual({
    kind: 'http',
    url: 'https://x.test/mcp',
    headers: {},
  });
});

test('another server gets no stored header, the old one has them again, and what was typed stays', () => {
  const headers = [{ k: 'Authorization', v: 'Bearer old' }];
  const stored = { ...emptyDraft(), kind: 'http' as const, url: 'https://a.test/mcp', headers };
  // A new path on the same host keeps the stored value; the next case changes the host.
  expect(withUrl(stored, 'https://a.test/v2', stored).headers).toEqual(headers);
  const moved = withUrl(stored, 'https://b.test/mcp', stored);
  expect(moved.headers).toEqual([{ k: 'Authorization', v: '' }]);
  expect(withUrl(moved, stored.url, stored).headers).toEqual(headers);
  // A typed value differs from the stored one, so it survives another move.
  const typed = { ...moved, headers: [{ k: 'Authorization', v: 'Bearer new' }] };
  expect(withUrl(typed, 'https://c.test', stored).headers).toEqual(typed.headers);
});
