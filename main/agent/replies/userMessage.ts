import { describeError } from './describeError.ts';

/** A vendor refuses the model and not the key, though often with the same status. */
export const LACKS_MODEL =
  /\bplan\b[^.]*(?:n't|not|no) (?:include|support|cover|allow|have access)|not (?:included|available|supported)\b[^.]*\bplan\b|upgrade your plan|套餐.*(?:不支持|不包含|未包含)/i;

/** A vendor refuses an attached file: its format, or any of that kind. */
const LACKS_FORMAT =
  /\b(?:image|vision|pdf|media)(?:_|\b)[^\n]{0,80}(?:not supported|unsupported|invalid|must be one of)|support\w*\s+(?:image|vision|pdf|file|media)|process image|unknown variant \W?(?:file|image)|\btype\b[^\n]{0,60}\bimage_url/i;

/** The first that fits counts. A run that the user stopped also says "abort", so "Stopped" stands before the network. */
const HINTS: [RegExp, string][] = [
  [
    LACKS_MODEL,
    "Your plan doesn't include this model — choose another one, or check the subscription in the provider console",
  ],
  [
    LACKS_FORMAT,
    "The model can't read an attached file — attach pictures as PNG or JPEG, or choose a model that reads them",
  ],
  [
    /context.?(?:length|window)|(?:prompt|input) is too long|(?:prompt|token count)\b.* exceeds|range of input length/i,
    'This chat has become too long for the model — start a new one',
  ],
  [
    /\bHTTP 413\b|(?:payload|entity|request|body) (?:is )?too large/i,
    'The question is too large for the vendor with its files and what was said before — attach less, or start a new chat',
  ],
  [
    /\b40[13]\b|invalid[_\s]*api[_\s]*key|unauthorized|authentication|permission denied|无效的?\s*(?:api)?\s*key/i,
    'API key is invalid or lacks permission — re-enter the key in Agent settings',
  ],
  [
    /\b402\b|insufficient|balance|quota exceeded|欠费|余额不足|未开通|not subscribed|not activated|payment/i,
    'Account in arrears or plan not active — check the subscription and balance in the provider console',
  ],
  [
    /\b429\b|rate.?limit|too many requests|限流/i,
    'Rate-limited or over quota — try again later, or switch to another source',
  ],
  [
    // A host that the network doesn't find is a matter of the network.
    /\b404\b|(?<!\bE)not.?found|no such model|model.*(?:not exist|not support|unavailable)|does not exist/is,
    'Wrong Base URL or model id — click "Test" in Agent settings to check each one',
  ],
  [
    /\b400\b|invalid.?request|unsupported|bad request/i,
    'Request rejected — usually the model id, or a parameter this channel does not support',
  ],
  [/\b5\d\d\b|internal server|bad gateway|service unavailable/i, 'Upstream service error — try again later'],
  [/aborted by user|process aborted|user aborted|user cancell?ed|操作已取消/i, 'Stopped'],
  [
    /failed to process successful response|terminated|other side closed|socket hang up|premature close/i,
    'The connection was lost in the middle of the answer — regenerate it',
  ],
  [
    // Some vendors refuse a question with a plain answer, in which no stream is found.
    /without a finish reason/i,
    'The vendor ended the answer early or refused it — regenerate it, or click "Test" in Agent settings to see the real error',
  ],
  [
    /timeout|timed out|abort|ETIMEDOUT|ECONNRESET|ENOTFOUND|EAI_AGAIN|ECONNREFUSED|E(?:HOST|NET)UNREACH|fetch failed|network/i,
    'Cannot reach the endpoint — check the Base URL, network or proxy',
  ],
];

/** Puts in front of a failure's text what the user can do about it. */
export function explain(message: string): string {
  const text = message.trim() || 'Unknown error';
  const hint = HINTS.find(([pattern]) => pattern.test(text))?.[1];
  return hint ? `${hint}\n\n(Original error: ${text})` : text;
}

/** The one message that the user reads of any failure of an engine or a provider. */
export const toUserMessage = (failure: unknown): string => explain(describeError(failure));

const AUTH_EXPIRED = new RegExp(
  [
    'oauth\\s*session\\s*expired',
    'could not be refreshed',
    'failed to authenticate',
    '(?:session|token) (?:has )?expired',
    'please (?:log|run.*log)',
    're-?authenticate',
    'not logged in',
  ].join('|'),
  'i',
);

/** A tool says that its sign-in has expired. */
export const isAuthExpired = (message: string): boolean => AUTH_EXPIRED.test(message);
