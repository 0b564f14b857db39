/*
 * Manages the channels of a user and the reports that hang on them, and sends messages on request.
 * Routes that name a channel check it through ownChannel, and those that name a report use
 * reportOf, which also ties the report to the channel in the path. A report's schedule is read
 * before the report is stored. An open view is turned into a message by viewMessage and then goes
 * out through sendAsAsked, which is also handed to sendReport for reports sent by hand.
 */
import { z } from 'zod';
import { type Caller, ownAccounts, ownChannel, ownerOf, ownRecords, readableAccount } from '../access.ts';
import { addRecord, changeRecord, findRecord, removeRecords, type Stored } from '../records.ts';
import { notFound, route, type Route } from '../router.ts';
import { accountCosts, costsMessage, organisationCosts } from '../sendings/billMessage.ts';
import { readSchedule } from '../sendings/cron.ts';
import { emailProps } from '../sendings/mail.ts';
import { reportsOf, sendReport } from '../sendings/reports.ts';
import { sendAsAsked } from '../sendings/sendToChannel.ts';
import { filter, granularity, text, timePeriod } from './inputs.ts';

/**
 * Trimmed before its length is checked, so a name of blanks is refused.
 */
const name = z.string().trim().min(1, 'A name is missing');

/**
 * A default is handed out without being parsed. Parsing an empty object here fills in the defaults
 * of the mail fields for channels that come without them.
 */
const channelFields = z.object({
  type: z.enum(['WeChatWork', 'DingTalk', 'LarkSuite', 'Slack', 'Email']),
  language: text,
  name,
  desc: text,
  url: text,
  secret: text,
  emailProps: emailProps.default(() => emailProps.parse({})),
});

const reportAccount = z.object({
  accountId: text,
  groupBy: text,
  enabled: z.boolean().default(false),
  accountType: text,
  accountName: text,
  groupByList: z
    .array(z.string())
    .nullish()
    .transform(list => list ?? []),
});
/**
 * Missing or null lists become empty ones, so code that reads a stored payload can go through them
 * without a check. Whether the report is enabled isn't a field here: it has routes of its own.
 */
const reportFields = z.object({
  type: z.string(),
  name,
  spec: text,
  language: text,
  payload: z.object({
    accounts: z
      .array(reportAccount)
      .nullish()
      .transform(list => list ?? []),
    account: reportAccount.default(() => reportAccount.parse({})),
    domain: z
      .object({ domainId: text, ruleset: text, unitId: text, domainName: text, unitName: text })
      .default({ domainId: '', ruleset: '', unitId: '', domainName: '', unitName: '' }),
    rbacAccessId: text,
    toCurrency: text,
  }),
});

/**
 * The start of the topic decides in viewMessage whose costs are told: those of one account, of all
 * the user's accounts or of an organisation.
 */
const view = z.object({
  topic: z.enum(['ABill', 'ABillHistory', 'ABillGroup', 'PBill', 'PBillHistory', 'UBill', 'UBillHistory']),
  accountId: text,
  groupBy: text,
  groupKey: text,
  timePeriod,
  granularity,
  dims: z
    .array(filter)
    .nullish()
    .transform(dims => dims ?? []),
  tag: filter.nullish(),
  toCurrency: text,
  domainId: text,
  rulesetId: text,
  unitId: text,
});

const all = '/v1/qan/notification/webhook';
/**
 * The constant type keeps the path's literal text, from which the names of the parameters can be
 * typed. As a plain string it would lose them.
 */
const one = `${all}/:channelId` as const;
const reports = `${one}/nf` as const;
const report = `${reports}/:reportId` as const;

/**
 * Builds the four routes that switch a channel, which differ only in path and change. The cast is
 * needed because the type of the path is open here; it holds as long as each path given contains
 * :channelId.
 */
const switchOf = <Path extends string>(path: Path, change: { enabled?: boolean; notify?: boolean }) =>
  route('POST', path, {}, async call => {
    const { id } = await ownChannel(call, (call.params as { channelId: string }).channelId);
    await changeRecord(call.engine.database, 'channel', id, change);
  });

/** The channels to which bills and alerts can be sent, and the reports that they get on a schedule. */
export const notifications: Route[] = [
  route('GET', all, {}, async call => ({
    webhookList: (await ownRecords(call, 'channel')).map(({ id, data }) => ({ id, ...data })),
  })),

  route('PUT', all, { body: channelFields }, async call => {
    // A new channel is enabled at once, but notify stays off until it is switched on.
    const added = { ...call.body, enabled: true, notify: false };
    await addRecord(call.engine.database, 'channel', added, { owner: ownerOf(call) });
  }),

  route('POST', one, { body: channelFields.extend({ notify: z.boolean() }) }, async call => {
    // The stored type is needed below. It stands after the spread there, so it wins over the type
    // in the body.
    const { id, data } = await ownChannel(call, call.params.channelId);
    // What a channel is never changes: its address would mean something else.
    await changeRecord(call.engine.database, 'channel', id, { ...call.body, type: data.type });
  }),

  route('DELETE', one, {}, async call => {
    const { engine } = call;
    const { id } = await ownChannel(call, call.params.channelId);
    // Reports go before their channel. If the second removal fails, a channel without reports is
    // left, which can be deleted again. The other way round, reports would remain that no route
    // reaches, since reportOf asks for the channel first.
    const orphans = await reportsOf(engine, id);
    await removeRecords(
      engine.database,
      'report',
      orphans.map(orphan => orphan.id),
    );
    await removeRecords(engine.database, 'channel', [id]);
  }),

  switchOf(`${one}/enable`, { enabled: true }),
  switchOf(`${one}/disable`, { enabled: false }),
  switchOf(`${one}/notify/enable`, { notify: true }),
  switchOf(`${one}/notify/disable`, { notify: false }),

  route('GET', `${all}/smtp/default`, {}, ({ engine }) => {
    // The fields are picked by name, so anything else in the mail settings stays out of the
    // answer.
    const { host, port, username, from } = engine.settings.mailServer;
    return { smtp: { enabled: host !== '', host, port, username, from } };
  }),

  route('POST', `${one}/notify`, { body: z.object({ payload: view }) }, async call => {
    const channel = await ownChannel(call, call.params.channelId);
    // The message is in the language of the channel, not in one that the request names.
    const message = await viewMessage(call, call.body.payload, channel.data.language);
    await sendAsAsked(call.engine, channel.id, message, { topic: call.body.payload.topic });
  }),

  route('GET', reports, {}, async call => {
    const { id: channelId } = await ownChannel(call, call.params.channelId);
    const list = await reportsOf(call.engine, channelId);
    // The ids of channel and user are stored with a report but not told here.
    return {
      notificationList: list.map(({ id, data: { type, name: title, spec, language, enabled, payload } }) => ({
        id,
        type,
        name: title,
        spec,
        language,
        enabled,
        payload,
      })),
    };
  }),

  route('PUT', reports, { body: reportFields }, async call => {
    const { id: channelId } = await ownChannel(call, call.params.channelId);
    // The result isn't used. The call stands before the storing, so that nothing is saved if it
    // throws on the spec.
    readSchedule(call.body.spec);
    await addRecord(call.engine.database, 'report', { ...call.body, channelId, userId: call.user.id, enabled: true });
  }),

  route('POST', report, { body: reportFields }, async call => {
    const { id } = await reportOf(call);
    readSchedule(call.body.spec);
    // The schema drops unknown fields, so a change can't move a report to another channel or user,
    // nor switch it on or off.
    await changeRecord(call.engine.database, 'report', id, call.body);
  }),

  route('DELETE', report, {}, async call => removeRecords(call.engine.database, 'report', [(await reportOf(call)).id])),

  route('POST', `${report}/enable`, {}, async call =>
    changeRecord(call.engine.database, 'report', (await reportOf(call)).id, { enabled: true }),
  ),
  route('POST', `${report}/disable`, {}, async call =>
    changeRecord(call.engine.database, 'report', (await reportOf(call)).id, { enabled: false }),
  ),
  route('POST', `${report}/send`, {}, async call => sendReport(call.engine, await reportOf(call), sendAsAsked)),
];

/**
 * Finds the report that the path names. The channel is checked first, so a report is reached only
 * through a channel of the caller.
 */
async function reportOf(call: Caller & { params: { channelId: string; reportId: string } }): Promise<Stored<'report'>> {
  const { id: channelId } = await ownChannel(call, call.params.channelId);
  const found = await findRecord(call.engine.database, 'report', call.params.reportId);
  // Covers two cases at once: a report that doesn't exist gives undefined here, and one of another
  // channel gives another id. Both answer the same.
  if (found?.data.channelId !== channelId) throw notFound('Report');
  return found;
}

/** An open view, with the figures that its user sees. */
async function viewMessage(call: Caller, { topic, accountId, ...body }: z.infer<typeof view>, language: string) {
  // Puts the filters into the nested form that the costs are asked with. A missing tag becomes
  // null.
  const query = { ...body, includes: { dimensions: body.dims, tag: body.tag ?? null } };
  // The prefix takes in UBillHistory, too. Such a view has one total for the organisation, so it
  // makes a list of one.
  if (topic.startsWith('UBill')) {
    const costs = await organisationCosts(call, body, query);
    return costsMessage(costs.name, body.timePeriod, [costs], language);
  }
  // A view of one account may show any that the caller can read, while the remaining topics, PBill
  // and PBillHistory, take only the caller's own accounts.
  const accounts = topic.startsWith('ABill') ? [await readableAccount(call, accountId)] : await ownAccounts(call);
  // The costs are worked out side by side, but Promise.all keeps them in the order of the
  // accounts.
  const costs = await Promise.all(accounts.map(account => accountCosts(call.engine, account, query)));
  // The title is the account's name whenever there is exactly one, even in a view of all accounts.
  // With none or several it is the fixed one.
  return costsMessage(accounts.length === 1 ? accounts[0]!.data.name : 'Tesvo', body.timePeriod, costs, language);
}
