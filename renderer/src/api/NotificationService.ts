/*
 * Builds the engine requests for notification channels and for the reports scheduled under them.
 * The paths grow from one root: `channel` adds a webhook id, and `report` adds `/nf/` and a report
 * id to that, so a report is reached only through its channel. New records go through `put` on a
 * collection path, changes and switches through `write`, deletions through `remove`. Nothing is
 * kept between calls.
 */
import { pathTo } from '#common/pathTo.ts';
import type { List } from '#common/billRecords.ts';
import { filled, put, read, remove, write } from './engineCalls.ts';
import type {
  ChannelFields,
  NotificationChannel,
  NotifyPayload,
  ReportFields,
  ReportSubscription,
  SmtpDefault,
} from './notificationRecords.ts';

const channels = '/v1/qan/notification/webhook';
const channel = (webhookId: string) => pathTo`${channels}/${webhookId}`;
/**
 * Both ids are needed: "w1" and "n2" give `/v1/qan/notification/webhook/w1/nf/n2`.
 */
const report = (webhookId: string, nfId: string) => pathTo`${channel(webhookId)}/nf/${nfId}`;

/** The engine calls a channel a webhook, and a scheduled report a notification. */
export const NotificationService = {
  listWebhook: () =>
    filled(read<{ webhookList?: List<NotificationChannel> }>(channels), {
      webhookList: [{ enabled: false, emailProps: { useSystemSmpt: false } }],
    }),
  createWebhook: (fields: ChannelFields) => put(channels, fields),
  // Unlike `createWebhook`, an update has to state `notify` along with the channel's fields.
  updateWebhook: (webhookId: string, fields: ChannelFields & { notify: boolean }) => write(channel(webhookId), fields),
  deleteWebhook: (webhookId: string) => remove(channel(webhookId)),
  enableWebhook: (webhookId: string) => write(`${channel(webhookId)}/enable`),
  disableWebhook: (webhookId: string) => write(`${channel(webhookId)}/disable`),
  enableWebhookNotify: (webhookId: string) => write(`${channel(webhookId)}/notify/enable`),
  disableWebhookNotify: (webhookId: string) => write(`${channel(webhookId)}/notify/disable`),
  getSmtpDefault: () =>
    filled(read<{ smtp?: SmtpDefault | null }>(`${channels}/smtp/default`), { smtp: { enabled: false } }),

  listNotification: (webhookId: string) =>
    read<{ notificationList?: List<ReportSubscription> }>(`${channel(webhookId)}/nf`),
  // Goes to the collection path because a new report has no `nfId` yet; the calls that change one
  // go through `report`.
  createNotification: (webhookId: string, fields: ReportFields) => put(`${channel(webhookId)}/nf`, fields),
  updateNotification: (webhookId: string, nfId: string, fields: ReportFields) => write(report(webhookId, nfId), fields),
  enableNotification: (webhookId: string, nfId: string) => write(`${report(webhookId, nfId)}/enable`),
  disableNotification: (webhookId: string, nfId: string) => write(`${report(webhookId, nfId)}/disable`),
  /** Sends the report now. */
  sendNotification: (webhookId: string, nfId: string) => write(`${report(webhookId, nfId)}/send`),
  deleteNotification: (webhookId: string, nfId: string) => remove(report(webhookId, nfId)),

  /** Sends a view now. */
  notifyViaWebhook: (req: { webhookId: string; payload: NotifyPayload; rbacAccessId: string }) =>
    write(`${channel(req.webhookId)}/notify`, req, req.rbacAccessId),
};
