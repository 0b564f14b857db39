// The tool server "qan": everything that the agent can read of the engine's data, and nothing that writes.
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { billTools } from './qan/billTools.ts';
import { detailTools } from './qan/detailTools.ts';
import { EngineClient } from './qan/engineClient.ts';
import { scopeTools } from './qan/scopeTools.ts';
import { serve } from './serve.ts';

const instructions = `The tools read the bills that the user's engine has collected. None of them changes anything, and none knows of budgets, clusters or how much a resource is used: say so when asked. Today is ${new Date().toDateString()}; times are the user's, and weeks begin on Monday.
1. Find ids first: qan_accounts for cloud accounts, qan_domains and qan_units for organisations and their cost centres.
2. Read bills with qan_bills: type "all" for all own accounts together (shared ones are in no such sum: where sharedAccountsLeftOut counts some, say that they aren't in it), "account" with an account's id, "domain" with an organisation's id, "unit" with a cost centre's id and its domainId. An account in the bill of an organisation or a cost centre stands there with what is allocated to it, which may be less than the account's own bill. Begin with months.
3. Go into detail only for the account and period that you found: qan_usage for charge items, qan_resources for single resources, qan_anomalies for unusual days.
An entry with an accessId is shared by another user: pass this accessId with every call about it.
Months are YYYY-MM, days YYYY-MM-DD, and both ends of a period belong to it. payment is the cash payable, invoice the billed amount. All accounts together are converted by the rate of each month: a small change may be the rate's alone. subscription is the part of payment that isn't on demand. A period or account with noData has no posted costs, which isn't a cost of 0; partial marks a period that will get more bills. withoutBills names months of which there are none: compare no total that lacks them. lacksBillsOf names accounts that have no bill of a period, or lack those of a week and more: bills are missing, or they began later or have ended. Say so beside a total and a comparison. billedUpTo is the last day of which an account has bills. previousPayment is that of the whole period before, and left out while that lacks bills: of a partial one compare expectedPayment with it, never payment. Where an answer has a total, name it and add up nothing yourself. If an answer reaches you cut off, ask for a shorter period or a smaller top. Grouped by a tag, "N/A" is what has none. monthlyOnly names accounts that are billed by the month: their costs are in no day, only in whole months, also in one that has only begun. To compare that with the same days of the month before, ask for the days of both. enteredByUser marks a payment that the user has corrected, in whole or in part. coupon is all that was taken off invoice: by credits, by discounts or prices that the user has set, or by such a correction. Nothing tells these apart, so don't call it credits alone.`;

const { QAN_API_URL: baseUrl, QAN_ACCESS_TOKEN: secret } = process.env;
if (!baseUrl || !secret) throw new Error('QAN_API_URL and QAN_ACCESS_TOKEN say where the data is read');
const engine = new EngineClient(baseUrl, secret);

const server = new McpServer({ name: 'qan', version: '1.0.0' }, { instructions });
for (const { name, description, inputSchema, read } of [...scopeTools, ...billTools, ...detailTools]) {
  const annotations = { readOnlyHint: true, openWorldHint: false };
  server.registerTool(name, { description, inputSchema, annotations }, async input => {
    const answer = await read(engine, input);
    return { content: Array.isArray(answer) ? answer : [{ type: 'text', text: JSON.stringify(answer) }] };
  });
}
await serve(server);
