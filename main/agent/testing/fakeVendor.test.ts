/*
 * Checks that a model from buildModel can hold a whole exchange with the fake vendor, whichever
 * transport carries it. The server starts once for all rows, and its address goes into the
 * environment before the first model is built. A row asks for a tool call, lets the tool run and
 * reads the final text, then looks at what the server recorded: paths, usage and the decoded
 * question.
 */
import { dynamicTool, isStepCount, jsonSchema, streamText } from 'ai';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { ProviderTransport } from '#bridge/agent.ts';
import { FakeShell } from '../../testing/fakeShell.ts';
import { setDesktop } from '../../desktop.ts';
import { buildModel } from '../apiEngine/buildModel.ts';
import { startFakeVendor, type FakeVendor } from './fakeVendor.ts';

let vendor: FakeVendor;
beforeAll(async () => {
  setDesktop(new FakeShell());
  vendor = await startFakeVendor();
  vi.stubEnv('TESVO_VENDOR_BASE', vendor.url);
});
// Emptied in place, because the server pushes into this same array and questions() reads it; a row
// would otherwise also see the requests of the rows before it.
afterEach(() => void (vendor.requests.length = 0));
afterAll(async () => {
  vi.unstubAllEnvs();
  await vendor.stop();
});

/**
 * The region turns up in the bedrock path and the resource name in the azure path.
 */
const extra = { region: 'eu-west-1', resourceName: 'my-resource' };
const transports: { transport: ProviderTransport; baseUrl?: string; path: string }[] = [
  { transport: 'openai', path: '/api.openai.com/v1/responses' },
  { transport: 'openai', baseUrl: 'https://models.example/v4/', path: '/models.example/v4/chat/completions' },
  { transport: 'anthropic', baseUrl: 'https://claude.example', path: '/claude.example/v1/messages' },
  {
    transport: 'google',
    path: '/generativelanguage.googleapis.com/v1beta/models/large:1:streamGenerateContent?alt=sse',
  },
  { transport: 'bedrock', path: '/bedrock-runtime.eu-west-1.amazonaws.com/model/large%3A1/converse-stream' },
  { transport: 'azure', path: '/my-resource.openai.azure.com/openai/v1/chat/completions' },
];

test.each(transports)('$transport at $path: words, a tool, its answer and the usage', async ({ path, ...where }) => {
  const model = buildModel({ ...where, apiKey: 'key', extra, model: 'large:1' });
  const weather = dynamicTool({
    description: 'Tells the weather',
    inputSchema: jsonSchema({ type: 'object', properties: { city: { type: 'string' } } }),
    execute: async input => `It rains in ${(input as { city: string }).city}`,
  });
  const { text, usage } = streamText({
    model,
    instructions: 'Be brief.',
    messages: [{ role: 'user', content: 'call weather {"city": "Bergen"}' }],
    tools: { weather },
    stopWhen: isStepCount(3),
  });
  expect(await text).toContain('It rains in Bergen');
  expect((await usage).totalTokens).toBeGreaterThan(10);
  // Two requests: the first is answered with a tool call, the second carries what the tool
  // returned and gets the closing text.
  expect(vendor.requests.map(request => request.path)).toEqual([path, path]);
  expect(vendor.questions()[0]).toMatchObject({ model: 'large:1', system: 'Be brief.', tools: ['weather'] });
});
