const SHOWN_END = 4;
/** A shorter path would be told by its last characters. */
const SHORT_PATH = 8;

/** Enough of a robot's address to tell it from others: who has the rest can write to the chat. */
export function maskWebhookUrl(url: string | null | undefined): string {
  if (!url) return '';
  // A host and port without a scheme are taken for one, which has no origin.
  const origin = /^https?:/i.test(url) && URL.canParse(url) ? new URL(url).origin : '';
  const head = origin ? `${origin}/…` : '…';
  return url.length <= origin.length + SHORT_PATH ? head : head + url.slice(-SHOWN_END);
}
