import { z } from 'zod';
import type { PlainResult } from './results.ts';
import { request, returns } from './table.ts';

const webhookTest = z.object({
  /** "WeChatWork", "DingTalk", "LarkSuite" or "Slack"; others are answered with an error text. */
  type: z.string(),
  url: z.string().optional(),
  /** Signing secret of a DingTalk or Lark robot. */
  secret: z.string().optional(),
  title: z.string().optional(),
  /** In the robot's markdown. */
  message: z.string(),
});
export type WebhookTestParams = z.infer<typeof webhookTest>;

export const notification = {
  testWebhook: request('notification:test-webhook', [webhookTest], returns<PlainResult>()),
};
