/*
 * Connects the bridge's webhook test call to the function that answers it.
 */
import { notification } from '#bridge/notification.ts';
import { handle } from '../handle.ts';
import { testWebhook } from './testWebhook.ts';

export function registerNotificationIpc(): void {
  handle(notification, { testWebhook });
}
