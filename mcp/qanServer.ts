// The tool server "qan": everything that the agent can read of the engine's data, and nothing that writes.
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { billTools } from './qan/billTools.ts';
import { detailTools } from './qan/detailTools.ts';
import { EngineClient } from './qan/engineClient.ts';
import { scopeTools } from './qan/scopeTools.ts';
import { serve } from './serve.ts';

// Claude Code cuts it off after 4,096 characters. What each tool takes stands in its own description.
const instructions = `The tools read the bills that the user's engine has collected. They change nothing and know nothing of budgets, clusters or the load of a resource, such as its CPU: say so when asked. Today is ${new Date().toDateString()}; times are the user's, and weeks begin on Monday.

How to ask:
1. Find ids first: qan_accounts, qan_domains, qan_units. An entry with an accessId is shared by another user: pass that with every call about it.
2. Read bills with qan_bills, months first.
3. Go into detail with qan_usage, qan_resources and qan_anomalies, only for the account and period found.
If an answer is cut off, ask for a shorter period or a smaller top.

Amounts:
- payment: the cash payable. invoice: the billed amount. Lists leave out an invoice or listPrice that equals payment; the accounts of a group never have a listPrice. With more than two periods, the lists of single ones leave out every listPrice, previousPayment and previousInvoice: see total and the period before.
- listPrice: at public prices, before discounts. The fee of a savings plan or reservation and the full price of what it covers may both be in it: beside a subscription, listPrice less payment overstates what was saved.
- subscription: the part of payment that isn't on demand. Billed on one day, it may seem new, gone or dearer in a week: compare months.
- coupon: all that was taken off invoice: by credits, discounts or prices that the user has set, or a payment that they corrected (enteredByUser). Nothing tells these apart: don't call it credits.
- previousPayment: that of the whole period before, left out while that lacks bills. Of a partial period compare expectedPayment with any whole one, as last year, never payment. To compare with the same days of the month before, ask for both with granularity "daily" and top 200: 30 days may be a whole month.
- expectedInvoice: what will be billed in all, where that isn't expectedPayment. Where credits pay, it tells how fast they go, and what there is to pay once they have ended.
- previousInvoice: what was billed in that period, where it isn't what was paid. Credits, discounts or corrections that began or ended move a payment while use stays the same: before you explain a change, compare what was billed, of a partial period in the same days.
- total: name it where there is one, and add up nothing yourself.
- Converted amounts, as of several accounts, take each month's rate: a small change may be that rate's.
- An organisation or cost centre bears of an account what is allocated to it, which may be less than the account's own bill.
- mountedFrom: costs that are in that organisation's bill, too: both together count them twice.
- Grouped by a tag, "N/A" is what has none.

What an answer lacks; say it beside a total and a comparison:
- partial: the period will get more bills.
- billsToCome: accounts whose last bills of last month are still to come.
- noData: no costs are posted, which isn't a cost of 0.
- withoutBills: months without any bills. Compare no total that lacks them.
- withoutEstimate: months to come whose costs nobody can tell yet. Name them beside expectedPayment, which lacks them.
- lacksBillsOf: accounts without bills of a period, or of a week or more: bills are missing, or they began later or have ended.
- billedOnlySince: by date, accounts of which a total has nothing before: they began or joined then, or bills are missing. Name them beside another time.
- previousPaymentLacks: accounts that can't be compared with the period before: they began since, or lack its bill or most of it. Name them beside a change.
- expectedPaymentLacks: accounts left out of it: no bill is entered yet, or they ended.
- billedUpTo: the last day with all bills. Compare the same days, or take an average per day, only up to it.
- monthlyOnly: accounts billed by the month. Their costs are in no day, only in whole months, also a running one.
- onlyPartSharedOf: accounts of which an organisation has only the part that others share. A fall may come from a narrower share.
- sharedAccountsLeftOut, sharedOrganisationsLeftOut: what others share isn't in it.`;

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
