import { expect, test } from 'vitest';
import { maskWebhookUrl } from './maskWebhookUrl.ts';

test.each([
  ['', ''],
  ['https://robot.test/a1b2', 'https://robot.test/…'],
  ['https://robot.test/send?token=part-9c4e', 'https://robot.test/…9c4e'],
  ['robot.test:8080/send?token=part-9c4e', '…9c4e'],
  ['secret', '…'],
])('"%s" is shown as "%s"', (url, shown) => {
  expect(maskWebhookUrl(url)).toBe(shown);
});
