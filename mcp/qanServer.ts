// The tool server "qan": everything that the agent can read of the engine's data, and nothing that writes.
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { billTools } from './qan/billTools.ts';
import { detailTools } from './qan/detailTools.ts';
import { EngineClient } from './qan/engineClient.ts';
import { scopeTools } from './qan/scopeTools.ts';
import { serve } from './serve.ts';

/**
 * Has to keep step with the code: the tool names, the field accessId, and the "expected" and sum
 * columns that tableOf builds are named here as the model will meet them.
 */
const instructions = `The tools read the bills that the user's engine has collected. They change nothing.
1. Find ids with qan_accounts, qan_domains and qan_units. What has an accessId is shared by another user: pass that with every call about it.
2. Read qan_bills, months first. Go into detail with qan_usage, qan_resources and qan_anomalies, only for the account and period found.
Costs come as tables: each row has a cell for each of "columns". The first column is the time before, to compare with. "expected" is what will be reached when a month is over; the last column of several is their sum. Add up nothing else yourself.
null: there is no bill, which isn't a cost of 0; sums lack it. The last days may still lack bills, and accounts that are billed by the month have none for days.
If an answer is cut off, ask for a shorter period or a smaller top.`;

const { QAN_API_URL: baseUrl, QAN_ACCESS_TOKEN: secret } = process.env;
// An empty variable counts as a missing one, and the server stops before it has connected.
if (!baseUrl || !secret) throw new Error('QAN_API_URL and QAN_ACCESS_TOKEN say where the data is read');
const engine = new EngineClient(baseUrl, secret);

const server = new McpServer({ name: 'qan', version: '1.0.0' }, { instructions });
for (const { name, description, inputSchema, read } of [...scopeTools, ...billTools, ...detailTools]) {
  // Hints for the client; they enforce nothing, so a tool added here must itself only read.
  const annotations = { readOnlyHint: true, openWorldHint: false };
  server.registerTool(name, { description, inputSchema, annotations }, async input => {
    const answer = await read(engine, input);
    // An array is taken for finished content and passed on as it is. Everything else becomes one
    // text, in which null stays and undefined fields are dropped.
    return { content: Array.isArray(answer) ? answer : [{ type: 'text', text: JSON.stringify(answer) }] };
  });
}
// Comes last, so that the tools are all registered before a client can ask for them. From then on
// standard output carries the protocol, and a stray console.log would disturb it.
await serve(server);
