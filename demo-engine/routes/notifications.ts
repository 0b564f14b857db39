/*
 * Keeps the notification channels of a caller and the scheduled reports that belong to them. Paths
 * are nested, with a report below its channel, and handlers that read or change a stored record
 * first check through ownChannel that the channel is the caller's. Reports hold the id of their
 * channel, which is the only link between the two, so reportOf compares it and deleting a channel
 * clears its reports, too. Requests to send something now are all handed to refuseToSend.
 */
import { z } from 'zod';
import { type Caller, ownChannel, ownerOf, ownRecords } from '../access.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { notFound, route, type Route } from '../router.ts';
import { emailProps, refuseBadSchedule, refuseToSend } from '../channels.ts';
import { text } from './inputs.ts';

/**
 * Trimmed before its length is checked, so a name of blanks alone is refused.
 */
const name = z.string().trim().min(1, 'A name is missing');

/**
 * Texts that are left out or null become empty strings. The default of emailProps is made by
 * parsing an empty object, so it follows the defaults of that schema instead of repeating them
 * here.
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
 * There are no fields for channelId, userId or enabled. The routes set these themselves, so a body
 * can't move a report to another channel.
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

const all = '/v1/qan/notification/webhook';
/**
 * The paths stay literal types through as const, which lets route know the names of their
 * parameters.
 */
const one = `${all}/:channelId` as const;
const reports = `${one}/nf` as const;
const report = `${reports}/:reportId` as const;

/**
 * Makes a route that writes one fixed change to a channel, whatever the body says. The cast is
 * needed because Path is generic here, so each path handed in must contain :channelId.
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
    // A new channel is switched on, but notify stays off until its own route or an update turns it
    // on.
    const added = { ...call.body, enabled: true, notify: false };
    await addRecord(call.engine.database, 'channel', added, { owner: ownerOf(call) });
  }),

  route('POST', one, { body: channelFields.extend({ notify: z.boolean() }) }, async call => {
    const { id, data } = await ownChannel(call, call.params.channelId);
    // What a channel is never changes: its address would mean something else.
    await changeRecord(call.engine.database, 'channel', id, { ...call.body, type: data.type });
  }),

  route('DELETE', one, {}, async call => {
    const { engine } = call;
    const { id } = await ownChannel(call, call.params.channelId);
    // Reports are looked up and removed before their channel. If the second removal fails, the
    // channel is still there and the call can be repeated; the other way round, reports would be
    // left that no route reaches.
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

  route('GET', `${all}/smtp/default`, {}, () => ({
    smtp: {
      enabled: true,
      host: 'mail.larkfield.example',
      port: 465,
      username: '',
      from: 'Tesvo <reports@larkfield.example>',
    },
  })),

  route('POST', `${one}/notify`, {}, call => refuseToSend(call, call.params.channelId)),

  route('GET', reports, {}, async call => {
    const { id: channelId } = await ownChannel(call, call.params.channelId);
    const list = await reportsOf(call.engine, channelId);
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
    // The schedule is checked before the report is stored, here and when a report is changed, so a
    // refused one leaves the records as they were.
    refuseBadSchedule(call.body.spec);
    await addRecord(call.engine.database, 'report', { ...call.body, channelId, userId: call.user.id, enabled: true });
  }),

  route('POST', report, { body: reportFields }, async call => {
    const { id } = await reportOf(call);
    refuseBadSchedule(call.body.spec);
    // Only the fields of the body change. The report keeps its channel, its user and whether it is
    // enabled.
    await changeRecord(call.engine.database, 'report', id, call.body);
  }),

  route('DELETE', report, {}, async call => removeRecords(call.engine.database, 'report', [(await reportOf(call)).id])),

  route('POST', `${report}/enable`, {}, async call =>
    changeRecord(call.engine.database, 'report', (await reportOf(call)).id, { enabled: true }),
  ),
  route('POST', `${report}/disable`, {}, async call =>
    changeRecord(call.engine.database, 'report', (await reportOf(call)).id, { enabled: false }),
  ),
  route('POST', `${report}/send`, {}, call => refuseToSend(call, call.params.channelId)),
];

async function reportOf(call: Caller & { params: { channelId: string; reportId: string } }): Promise<Stored<'report'>> {
  const { id: channelId } = await ownChannel(call, call.params.channelId);
  const found = await findRecord(call.engine.database, 'report', call.params.reportId);
  // Owning the channel in the path isn't enough, since the report id could belong to another
  // channel. A report that doesn't exist gives undefined here and so ends in the same error.
  if (found?.data.channelId !== channelId) throw notFound('Report');
  return found;
}

const reportsOf = (engine: Caller['engine'], channelId: string) =>
  listRecords(engine.database, 'report', { having: { channelId } });
