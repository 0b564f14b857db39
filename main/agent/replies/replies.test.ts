/*
 * Pins what the user reads of tools, sources and failures by calling the functions directly, with
 * no engine running. Tables cover previews, names, hints and expired sign-ins; the tests between
 * them follow sources and failures from raw input to result. Many texts in the hint table fit
 * several patterns, so it also guards their order, and a pattern added or moved can break a row
 * that it was not meant for.
 */
import { expect, test } from 'vitest';
import { describeError } from './describeError.ts';
import { observedQanSource, observedWebSource, searchAddress } from './sources.ts';
import { displayToolName } from './toolNames.ts';
import { toolPreview } from './toolPreview.ts';
import { explain, isAuthExpired, toUserMessage } from './userMessage.ts';

const circle: Record<string, unknown> = {};
// `JSON.stringify` throws on an object that holds itself; the preview must then be undefined
// rather than fail.
circle.self = circle;
// A private key hides its whole value, even an object, but `tokens` stays 5 because the pattern
// wants an underscore or the end after `token`. Text that starts like JSON and doesn't parse gives
// nothing. The 5000 characters become 1200 and an ellipsis.
test.each([
  {
    value: { apiKey: 'k', region: 'eu', deep: [{ client_secret: 's' }] },
    is: '{"apiKey":"[hidden]","region":"eu","deep":[{"client_secret":"[hidden]"}]}',
  },
  { value: ' {"Authorization": {"a": 1}, "tokens": 5}', is: '{"Authorization":"[hidden]","tokens":5}' },
  { value: '{"password": "cut o', is: undefined },
  { value: 'plain text', is: 'plain text' },
  { value: 'x'.repeat(5000), is: `${'x'.repeat(1200)}…` },
  { value: circle, is: undefined },
  { value: {}, is: undefined },
  { value: '', is: undefined },
])('the preview of a tool hides what is private: $is', ({ value, is }) => expect(toolPreview(value)).toBe(is));

// The pattern for a server's name allows no underscore, so `mcp__my_server__find` stays whole.
// `mcp__prod__qan_bills` keeps its prefix for another reason: without it, it would pass for a data
// tool.
test.each([
  ['mcp__qan__qan_bill_dims', 'qan_bill_dims'],
  ['mcp__my_server__find', 'mcp__my_server__find'],
  ['WebSearch', 'Web search'],
  ['mcp__prod__qan_bills', 'mcp__prod__qan_bills'],
])('tool %s is shown as %s', (name, shown) => expect(displayToolName(name)).toBe(shown));

test('engine data and pages are sources, searches are not', () => {
  expect(observedQanSource('mcp__qan__qan_accounts', 't1', '{"type":"aws"}')).toEqual({
    id: 'tool:t1',
    kind: 'qan',
    title: 'qan_accounts',
    detail: '{"type":"aws"}',
    toolId: 't1',
  });
  expect(observedQanSource('Read', 't2')).toBeNull();
  // Parsing lowers the case of scheme and host and adds the slash, so different spellings share
  // one id. A bare slash as the path gives no detail.
  expect(observedWebSource('HTTPS://Docs.example.com')).toEqual({
    id: 'web:https://docs.example.com/',
    kind: 'web',
    title: 'docs.example.com',
    url: 'https://docs.example.com/',
  });
  // Each is refused on its own ground: the search page, a scheme other than http or https, and
  // text that is no address.
  for (const address of [searchAddress('a & b'), 'file:///etc/passwd', 'no address']) {
    expect(observedWebSource(address)).toBeNull();
  }
});

test('a failure is described once, with its status, address and at most three causes', () => {
  const failure = Object.assign(new Error('Too many requests'), {
    statusCode: 429,
    responseBody: '{"error":{"message":"Too many requests"}}',
    url: 'https://api.example.com/v1',
  });
  // The response repeats the message word for word, so it appears once.
  expect(describeError(failure)).toBe('HTTP 429 · Too many requests · @ https://api.example.com/v1');
  expect(toUserMessage(failure)).toMatch(/^Rate-limited/);
  // Builds from the inside out: e has no cause and a ends up outermost.
  const nested = ['e', 'd', 'c', 'b', 'a'].reduce<Error | undefined>(
    (cause, text) => new Error(text, { cause }),
    undefined,
  );
  // The failure a and its causes b, c and d are told; e would be the fourth cause.
  expect(describeError(nested)).toBe('a · b · c · d');
  // The page is no JSON, so its first 500 characters follow the 11 of the status and separator.
  expect(describeError({ status: 502, responseBody: `<p>${'x'.repeat(900)}` })).toHaveLength(
    'HTTP 502 · '.length + 500,
  );
  expect([describeError(undefined), describeError({})]).toEqual(['Unknown error', '[object Object]']);
});

// The plan row also carries 403 and must not blame the key. `x-4013` is no 401, thanks to the word
// boundaries. `ENOTFOUND` contains "notfound" but belongs to the network, while
// `DeploymentNotFound` is a wrong model. "Aborted by user" has to be met before the plain "abort"
// of the network.
test.each([
  ['HTTP 403 · Your plan does not include this model', "Your plan doesn't include this model"],
  ['Response stream ended without a finish reason.', 'ended the answer early or refused it'],
  ['HTTP 400 · Could not process image', "can't read an attached file"],
  ['HTTP 400 · unsupported image format: image/svg+xml', "can't read an attached file"],
  ['HTTP 400 · messages.0.content.1.image.source.media_type: must be one of jpeg, png', "can't read an attached file"],
  ['HTTP 400 · messages[1]: unknown variant `image_url`, expected `text`', "can't read an attached file"],
  ["HTTP 400 · Invalid 'content': its 'type' is either 'text' or 'image_url'", "can't read an attached file"],
  ['HTTP 404 · No endpoints found that support image input', "can't read an attached file"],
  ['HTTP 401 unauthorized', 'API key is invalid'],
  ["HTTP 400 · This model's maximum context length is 128000 tokens", 'This chat has become too long'],
  ['HTTP 400 · prompt is too long: 208310 tokens > 200000 maximum', 'This chat has become too long'],
  ['HTTP 400 · The input token count (1200000) exceeds the maximum', 'This chat has become too long'],
  ['HTTP 413 · Payload Too Large · <h1>413 Request Entity Too Large</h1>', 'attach less, or start a new chat'],
  ['API returned HTTP 413', 'attach less, or start a new chat'],
  ['无效的 API key', 'API key is invalid'],
  ['Insufficient balance', 'Account in arrears'],
  ['The model `x-4013` does not exist', 'Wrong Base URL'],
  ['HTTP 400 bad request', 'Request rejected'],
  ['HTTP 503', 'Upstream service error'],
  ['Claude Code process aborted by user', 'Stopped'],
  ['The operation timed out and was aborted', 'Cannot reach the endpoint'],
  ['Cannot connect to API: getaddrinfo ENOTFOUND api.vendor.test', 'Cannot reach the endpoint'],
  ['HTTP 404 · DeploymentNotFound', 'Wrong Base URL'],
  ['HTTP 200 · Failed to process successful response · terminated', 'The connection was lost'],
])('"%s" says what to do: %s', (message, hint) => {
  // The hint and the original are separated by an empty line, which the gap in the pattern skips.
  const [said, , original] = explain(message).split('\n');
  expect(said).toContain(hint);
  expect(original).toBe(`(Original error: ${message})`);
});

// Without a hint only the trimmed text remains, and a blank one still yields words.
test('other failures keep their words', () =>
  expect([explain(' Odd. '), explain(' ')]).toEqual(['Odd.', 'Unknown error']));

// The third row fails because the pattern wants a real space after "please", not a line break.
test.each([
  ['Your session has expired', true],
  ['Please run `claude` and log in', true],
  ['please\nlog', false],
  ['Rate limit', false],
])('"%s" means an expired sign-in: %s', (message, expired) => expect(isAuthExpired(message)).toBe(expired));
