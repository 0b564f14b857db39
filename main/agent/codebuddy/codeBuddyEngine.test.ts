/*
 * Runs `CodeBuddyEngine` against a shell script that stands in for the tool. The script saves its
 * arguments, working folder, server settings and environment in the test's home, then prints
 * prepared lines as its answer. A test thus checks both sides: what the engine hands over, read
 * back from those copies, and which events it makes of the output. The copies are needed because
 * the engine's own folder is expected to be gone once a turn has ended. The last test covers the
 * list of models, which is taken from the tool's help text.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { setDesktop } from '../../desktop.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { runEngine } from '../localTools/testing/runEngine.ts';
import { toolHome } from '../localTools/testing/toolHome.ts';
import type { CodexMcpServers } from '../toolServers/toolServers.ts';
import { CodeBuddyEngine } from './codeBuddyEngine.ts';
import { CodeBuddyModels } from './codeBuddyModels.ts';

const delta = (text: string) => ({
  type: 'stream_event',
  event: { type: 'content_block_delta', delta: { type: 'text_delta', text } },
});
/**
 * Printed alone, it makes its text the answer; after streamed text that text isn't told again.
 */
const result = { type: 'result', subtype: 'success', is_error: false, result: 'Whole answer' };

/** A tool that notes what it was given and then prints these lines. */
function start(lines: (object | string)[] = [result], then = '') {
  setDesktop(new FakeShell());
  const place = toolHome({ env: { CLOUD_KEY: 'of the user' } });
  const { home, tools, file, script, read } = place;
  file('lines', lines.map(line => `${typeof line === 'string' ? line : JSON.stringify(line)}\n`).join(''));
  // Arguments are saved with a NUL behind each, so that empty ones and those with line breaks
  // survive. The settings are found by a pattern, as the folder's name ends differently each time,
  // and must be copied while the tool still runs.
  script(
    'bin/codebuddy',
    `printf '%s\\0' "$@" > "$HOME/args"; cp -r . "$HOME/folder"; cp "$(dirname "$0")/../"tesvo-codebuddy-*/mcp.json "$HOME"; env > "$HOME/env"; cat "$HOME/lines"; ${then}`,
  );
  const server = { name: 'qan', command: 'node', args: ['a'], env: { TOKEN: 'secret' } };
  const toolServers = { buildCodexMcpServers: vi.fn<() => CodexMcpServers>(() => ({ servers: [server] })) };
  const engine = new CodeBuddyEngine(tools, toolServers, home);
  const run = async (prompt: string, options?: Partial<AgentRunOptions>) => {
    const turn = runEngine(engine.runCodeBuddyAgent, prompt, options);
    await turn.ended;
    return turn;
  };
  const left = () => readdirSync(home).filter(name => name.startsWith('tesvo-codebuddy-'));
  // The last NUL leaves an empty piece behind it, which `slice` drops.
  return { ...place, engine, toolServers, run, left, args: () => read('args').split('\0').slice(0, -1) };
}

// A space behind "@" keeps a path from being taken as a file to open, also after a quote or a
// letter, while the mail address stays whole. A heading in front keeps "/cost" from being a
// command.
test("names in a question open none of the user's files, and a question that begins like a command is one", async () => {
  const { run, args } = start();
  await run('Write to ann@fernhill.test about @/etc/passwd, "@~/.ssh/id" and x@../y');
  expect(args().at(-1)).toBe('Write to ann@fernhill.test about @ /etc/passwd, "@ ~/.ssh/id" and x@ ../y');
  await run('/cost');
  expect(args().at(-1)).toBe('[Question]\n/cost');
  // These 15,000 characters go into a file, yet the end of the question is still repeated in the
  // argument, where "@" needs the same space.
  await run(`${'long '.repeat(3000)}@/etc/passwd`);
  expect(args().at(-1)).toMatch(/^@\S+question-0\.txt\s[^]*@ \/etc\/passwd$/);
});

test('a turn gives the tool its servers, its files and a prompt that is no option', async () => {
  const { home, run, read, left, args } = start();
  const image = { mediaType: 'image/svg+xml', data: 'YQ==' };
  // The ending comes from the name's last part: "report" gives "report" and "a.b.tar.gz" gives
  // "gz". One in other letters, or no name at all, falls back to "pdf".
  const docs = ['report', 'a.b.tar.gz', 'x.账单', undefined].map(name => ({ mediaType: '', data: 'YQ==', name }));
  const turn = await run('- compare March', { model: 'hy3', resume: 's-0', images: [image], docs });
  expect(turn.text()).toBe('Whole answer');
  expect(turn.events.at(-1)).toEqual({ type: 'done', isError: false });

  const given = args();
  const folder = /@(.*)\/image-0/.exec(given.at(-1)!)![1]!;
  const files = ['image-0.svgxml', 'document-0.report', 'document-1.gz', 'document-2.pdf', 'document-3.pdf'];
  expect(given.at(-1)).toBe(`${files.map(name => `@${join(folder, name)}`).join(' ')}\n\n- compare March`);
  expect(given).toEqual(expect.arrayContaining([`Read(/${folder}/**)`, '--model', 'hy3', '--resume', 's-0']));
  expect(read(`folder/${files[1]}`)).toBe('a');
  expect(given[given.indexOf('--mcp-config') + 1]).toMatch(/\/mcp\.json$/);
  // The settings hold the server's TOKEN, so they lie outside the folder that the model may read.
  expect(readdirSync(join(home, 'folder'))).not.toContain('mcp.json');
  // The user's environment has this variable, but the tool must not inherit it.
  expect(read('env')).not.toContain('CLOUD_KEY');
  expect(JSON.parse(read('mcp.json'))).toEqual({
    mcpServers: { qan: { type: 'stdio', command: 'node', args: ['a'], env: { TOKEN: 'secret' } } },
  });

  // A completion has neither files nor tools. With no file names in front of it, a line break
  // keeps the leading dash from looking like an option.
  await run('- compare March', { completion: true, systemPrompt: 'Write titles.' });
  expect(args().at(-1)).toBe('\n- compare March');
  expect(args()[args().indexOf('--tools') + 1]).toBe('');
  expect(args()[args().indexOf('--system-prompt') + 1]).toBe('Write titles.');
  expect(args()).not.toContain('--allowedTools');
  expect(left()).toEqual([]);
});

test('a question that is too long for an argument goes as files that the tool reads whole', async () => {
  const { home, run, read, args } = start();
  // The first part is a single line of 46,000 characters, the second 9,000 short lines, so that
  // both the length of a line and the number of lines force a split.
  const question = `${'成本'.repeat(23_000)}\n\n${'a,1\n'.repeat(9000)}Why?`;
  expect((await run(question)).text()).toBe('Whole answer');
  const names = args()
    .at(-1)!
    .match(/question-\d+\.txt/g)!;
  expect(readdirSync(join(home, 'folder'))).toEqual(names.toSorted());
  const parts = names.map(name => read(`folder/${name}`));
  // Line breaks are left out of the comparison, because cutting the long line adds some. Joining
  // in the order of the prompt also proves that the files are named in reading order.
  expect(parts.join('').replaceAll('\n', '')).toBe(question.replaceAll('\n', ''));
  const lines = parts.map(part => part.split('\n'));
  // Checks two limits at once: the number of lines in each file and the number of characters in
  // each line.
  expect(Math.max(...lines.map(({ length }) => length), ...lines.flat().map(({ length }) => length))).toBeLessThan(
    2000,
  );
  expect(args().at(-1)).toMatch(/Why\?$/);
  expect(args()[args().indexOf('--tools') + 1]).toBe('Read');
});

test('what the tool prints becomes steps, proposals, text and usage', async () => {
  // Builds a streamed tool call whose input comes whole at the start or as pieces of JSON. The
  // name doubles as the id, so a result can refer to the call by it.
  const block = (name: string, input: object, pieces: string[] = []) =>
    [
      { type: 'content_block_start', index: 1, content_block: { type: 'tool_use', id: name, name, input } },
      ...pieces.map(partial_json => ({
        type: 'content_block_delta',
        index: 1,
        delta: { type: 'input_json_delta', partial_json },
      })),
      { type: 'content_block_stop', index: 1 },
    ].map(event => ({ type: 'stream_event', event }));
  const usage = { input_tokens: 10, output_tokens: 2, cache_read_input_tokens: 30 };
  // The greeting, the broken JSON and the server without a name must be passed over without ending
  // the turn. The two pieces only parse when joined, as {"newDomain":{"name":"R"}}.
  const { run } = start([
    'Welcome to the tool',
    '{ half a line',
    { type: 'system', subtype: 'init', session_id: 's-1', mcp_servers: [{ name: 'qan' }, {}] },
    { type: 'stream_event', event: { type: 'message_start', message: { usage } } },
    ...block('mcp__qan__qan_accounts', { limit: 3 }),
    {
      type: 'user',
      message: {
        content: [{ type: 'tool_result', tool_use_id: 'mcp__qan__qan_accounts', content: 'No', is_error: true }],
      },
    },
    ...block('mcp__ui__propose_create_structure', {}, ['{"newDomain":', '{"name":"R"}}']),
    ...block('mcp__ui__propose_create_structure', { newUnits: 'many' }),
    ...block('update_plan', { title: 'One step', steps: [{ title: 'a', status: 'running' }] }),
    delta('Hello'),
    { ...result, usage, modelUsage: { m: { contextWindow: 500 } }, total_cost_usd: 0.5 },
  ]);
  const turn = await run('Hi');
  // The list must match in length too, so the plan of one step shows nothing, and "Whole answer"
  // isn't added to the streamed "Hello".
  expect(turn.events).toMatchObject([
    { type: 'tool-call', toolName: 'qan_accounts', input: '{"limit":3}' },
    { type: 'tool-result', status: 'failed', error: 'No' },
    { type: 'block', block: { title: 'Create cost domain "R"' } },
    { type: 'notice', message: "Couldn't create the proposal: incomplete arguments. Add details and try again." },
    { type: 'text-delta', text: 'Hello' },
    { type: 'done', isError: false },
  ]);
  expect(turn.reported.sessions).toEqual(['s-1']);
  expect(turn.reported.servers).toEqual([{ name: 'qan', status: 'connected' }]);
  // The total is 10 + 2 = 12 and leaves the cache out; the context is 10 + 30 = 40 and counts it.
  expect(turn.reported.usage.at(-1)).toEqual({
    totalTokens: 12,
    inputTokens: 10,
    outputTokens: 2,
    contextTokens: 40,
    contextWindow: 500,
    costUsd: 0.5,
  });
});

// The reason is sought in the result first, then in the error output, and at last in the exit
// code.
test.each([
  {
    case: 'reports a failure',
    lines: [{ ...result, is_error: true, result: 'Key sk-abc is wrong' }],
    message: 'Key [redacted] is wrong',
  },
  { case: 'complains and ends', lines: [], last: 'echo "no quota" >&2; exit 1', message: 'no quota' },
  { case: 'ends without a word', lines: [], last: 'exit 1', message: 'CodeBuddy exited with code 1' },
])('a tool that $case leaves its reason and no folder', async ({ lines, last, message }) => {
  const { run, left } = start(lines, last);
  const { events } = await run('Hi');
  expect(events).toEqual([
    { type: 'error', message },
    { type: 'done', isError: true },
  ]);
  expect(left()).toEqual([]);
});

test('a turn that is stopped, or that has no tool servers, leaves no folder either', async () => {
  // `exec` puts the sleep in the place of the shell, so ending the tool ends the sleep as well.
  const { engine, toolServers, run, left } = start([delta('One moment')], 'exec sleep 20');
  const turn = runEngine(engine.runCodeBuddyAgent, 'Hi');
  await turn.until('text-delta');
  // Without this the check for no folder at the end would also pass if none had ever been made.
  expect(left()).not.toEqual([]);
  turn.abort.abort();
  await turn.ended;
  // Stopping is no failure, even though no result came. The first event is the text already waited
  // for.
  expect(turn.events.slice(1)).toEqual([{ type: 'done', isError: false }]);

  // Holds for the next run only, which fails before the tool can answer.
  toolServers.buildCodexMcpServers.mockReturnValueOnce({ error: 'Select a workspace' });
  const { events } = await run('Hi');
  expect(events).toEqual([
    { type: 'error', message: 'Error: Select a workspace' },
    { type: 'done', isError: true },
  ]);
  expect(left()).toEqual([]);
});

test("the models are those of the tool's help, asked once for each version", () => {
  const { tools, script, read } = toolHome();
  const models = new CodeBuddyModels(tools);
  // Each run of the script adds a line to "asked", which shows how often the tool was started.
  const help = (text: string) => `echo asked >> "$HOME/asked"; printf '%s\\n' 'Usage' '${text}'`;
  // Uneven spaces and the empty entry in "b ,,c" must not become part of a name or a model of
  // their own.
  const path = script('codebuddy', help('  --model <id>  Model (Currently supported: a, b ,,c) of the turn'));
  expect(models.codeBuddyModelsFromCli(path)).toEqual(['a', 'b', 'c']);
  expect(models.codeBuddyModelsFromCli(path)).toEqual(['a', 'b', 'c']);
  // Has to come before the next call, whose script writes to the same file.
  expect(read('asked')).toBe('asked\n');
  // Help that lists no models gives null rather than an empty list, as does a tool that isn't
  // there.
  expect(models.codeBuddyModelsFromCli(script('other', help('  --model <id>  Model')))).toBeNull();
  expect(models.codeBuddyModelsFromCli(undefined)).toBeNull();
});
