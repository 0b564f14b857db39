import { z } from 'zod';
import type { PlainResult } from './results.ts';
import { request, returns } from './table.ts';

/** Records of the engine say null where a text is missing. */
const optionalText = z
  .string()
  .nullable()
  .transform(text => text ?? undefined)
  .optional();

const webhookTest = z.object({
  /** "WeChatWork", "DingTalk", "LarkSuite" or "Slack"; others are answered with an error text. */
  type: z.string(),
  url: optionalText,
  /** Signing secret of a DingTalk or Lark robot. */
  secret: optionalText,
  title: optionalText,
  /** In the robot's markdown. */
  message: z.string(),
});
export type WebhookTestParams = z.infer<typeof webhookTest>;

export const notification = {
  testWebhook: request('notification:test-webhook', [webhookTest], returns<PlainResult>()),
};
