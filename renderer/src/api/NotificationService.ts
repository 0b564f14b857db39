import type { DimensionFilter, List, TimePeriod } from '#common/billRecords.ts';
import { read, write } from './engineCalls.ts';

/** Where the engine can send bills and alerts. */
export interface NotificationChannel {
  id: string;
  name: string;
  /** "WeChatWork", "DingTalk", "LarkSuite", "Slack" or "Email". */
  type: string;
  /** Code of an interface language. */
  language?: string;
  enabled: boolean;
}

/** A view of a bill, as the engine needs it to send the same figures. */
export interface NotifyPayload {
  topic: string;
  accountId: string;
  groupBy: string;
  /** "" for the whole bill. */
  groupKey: string;
  timePeriod: TimePeriod;
  granularity: string;
  dims: DimensionFilter[];
  tag?: DimensionFilter | null | undefined;
  toCurrency: string;
}

export const NotificationService = {
  listWebhook: () => read<{ webhookList?: List<NotificationChannel> }>('/v1/qan/notification/webhook'),
  notifyViaWebhook: (req: { webhookId: string; payload: NotifyPayload; rbacAccessId: string }) =>
    write(`/v1/qan/notification/webhook/${encodeURIComponent(req.webhookId)}/notify`, req, req.rbacAccessId),
};
