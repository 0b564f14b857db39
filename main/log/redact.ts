const HIDDEN = '[redacted]';
const SECRET_WORD = /token|secret|passwd|password|(?:\b|_)pass|credential|(?:api|access|private)[_-]?key/i;
/** Names that are secret only as the end of a key: "PWD" is also where a program runs, but then a path follows. */
const SHORT_SECRET_WORD = /(?:pwd|account[_-]?key|(?:^|[._-])sig)$/i;
const QUOTED = String.raw`"[^"\\]*(?:\\[^][^"\\]*)*"`;

/**
 * Replaces what stands behind secret-bearing keys. Both patterns are read only where a key was found, so that a
 * harmless key never swallows a secret one behind it, and the text is passed once.
 */
function hideValues(
  text: string,
  key: RegExp,
  value: RegExp,
  replace: (found: RegExpExecArray) => string,
  word = SECRET_WORD,
): string {
  let result = '';
  let done = 0;
  key.lastIndex = 0;
  for (let found = key.exec(text); found; found = key.exec(text)) {
    if (!word.test(found[1]!)) continue;
    value.lastIndex = key.lastIndex;
    const hidden = value.exec(text);
    if (!hidden) continue;
    result += text.slice(done, key.lastIndex) + replace(hidden);
    done = key.lastIndex = value.lastIndex;
  }
  return result + text.slice(done);
}

// Every pattern that begins with a run of characters begins only where such a run does (the lookbehinds):
// a line of any length is read in linear time.
const RULES: ((text: string) => string)[] = [
  // Terminal colours go first: in the middle of a pair or a token they would keep it from being recognised.
  // oxlint-disable-next-line no-control-regex -- their codes begin with the escape character
  text => text.replace(/\x1b\[[\d;]*m/g, ''),
  // Access key pairs in JSON
  text => text.replace(new RegExp(`("(?:ak|sk)"\\s*:\\s*)${QUOTED}`, 'gi'), `$1"${HIDDEN}"`),
  // Signed addresses
  text => text.replace(/\b((?:Access|Signature)=)[^\s,;]+/gi, `$1${HIDDEN}`),
  // Secret members in JSON: texts, flat records and flat arrays; numbers such as token counts stay
  text =>
    hideValues(
      text,
      /"([\w.-]+)"\s*:\s*/g,
      new RegExp(`${QUOTED}|\\{[^{}]*\\}|\\[[^[\\]]*\\]`, 'y'),
      () => `"${HIDDEN}"`,
    ),
  // Secret keys in query strings, environment lines, YAML and structured log fields
  text =>
    hideValues(
      text,
      /(?<![\w.-])([\w.-]+)'?[^\S\r\n]*[=:][^\S\r\n]*/g,
      // In quotes up to the closing one, else up to the next separator; "Bearer" belongs to its token.
      /(?!["']?\[redacted\])(?:(["'])(?!\d+\1)(?:(?!\1)[^\\\r\n]|\\.){4,}(?=\1|$)|(["']?)(?!\d+(?![^\s"',;&}]))(?:Bearer\s+[^\s"',;&}]+|[^\s"',;&}]{4,}))/imy,
      found => `${found[1] ?? found[2] ?? ''}${HIDDEN}`,
    ),
  text => text.replace(/\bBearer\s+[\w.~+/=-]+/gi, `Bearer ${HIDDEN}`),
  // Tokens of three parts
  text => text.replace(/(?<![\w-])(?=([\w-]*?)(\beyJ[\w-]*))\1\2\.[\w-]+\.[\w-]*/g, `$1${HIDDEN}`),
  // Tokens of two parts, the second at least 40 characters long
  text => text.replace(/(?<![\w-])(?=([\w-]*?)(\beyJ[\w-]*))\1\2\.[\w-]{40,}(?![\w.-])/g, `$1${HIDDEN}`),
  // Access key ids of AWS and Alibaba Cloud
  text => text.replace(/\b(?:AKIA|ASIA)[A-Z0-9]{16}\b/g, HIDDEN),
  text => text.replace(/\bLTAI[A-Za-z0-9]{12,20}\b/g, HIDDEN),
  // Passwords in addresses
  text => text.replace(/(?<=[\w+.-])(:\/\/[^\s:/@]*:)[^\s@/]+@/g, `$1${HIDDEN}@`),
  // Those that hold "@" or "/" themselves, up to the last "@"; a port isn't one
  text => text.replace(/(?<=[\w+.-])(:\/\/[^\s:/@]*:)(?!\d{1,5}(?:[/?#]|$))(?:(?!:\/\/)[^\s"'<>])*@/gm, `$1${HIDDEN}@`),
  text => text.replace(/(-----BEGIN ([A-Z ]*PRIVATE KEY)-----)(?:(?!-----)[^])*(-----END \2-----)/g, `$1${HIDDEN}$3`),
  // JSON inside a JSON text, whose quotes are escaped once or more
  text =>
    hideValues(text, /\\+"([\w.-]+)\\+"\s*:\s*/g, /(\\+)"[^]*?(?<!\\)\1"|\{[^{}]*\}|\[[^[\]]*\]/y, ([, quote = '']) =>
      quote ? `${quote}"${HIDDEN}${quote}"` : HIDDEN,
    ),
  // Sign-ins of every kind in request headers, however they were printed; the kind stays
  text =>
    text.replace(
      /\b(authorization(?:\\*["']?\s*[:=]\s*\\*["']?|["']\s*,\s*["']))(?!(?:[\w-]+ +)?\[redacted\])([\w-]+ +)?[^\s"',;\\]+/gi,
      `$1$2${HIDDEN}`,
    ),
  // Cookies: all of them up to the end of the line, text or list
  text =>
    text.replace(
      /\b(cookie(?:\\*["']?\s*[:=]|["']\s*,)\s*)(?!\\*["']?\[redacted\])(?:(\\*["'])[^"'\r\n\\]*|\[[^\]]*\]|[^\s"'][^"'\r\n]*)/gi,
      `$1$2${HIDDEN}`,
    ),
  // Addresses of chat robots and signed addresses
  text => text.replace(/([?&]key=)[^\s&"'<>\\]+/gi, `$1${HIDDEN}`),
  text => text.replace(/(\/(?:services|hook|triggers|workflows)\/)[\w/-]{8,}/g, `$1${HIDDEN}`),
  text =>
    hideValues(
      text,
      /(?<![\w.-])([\w.-]+)["']?[^\S\r\n]*[=:][^\S\r\n]*/g,
      /(?!["']?\[redacted\])(["']?)(?!\/)[^\s"',;&}]+/y,
      ([, quote = '']) => quote + HIDDEN,
      SHORT_SECRET_WORD,
    ),
  // Keys that are known by their beginning: of model providers, Google, GitHub, Slack and Tencent Cloud
  text =>
    text.replace(
      /(?<![\w-])(?:sk-[\w-]{16,}|AIza[\w-]{30,}|gh[a-z]_\w{20,}|github_pat_\w{20,}|xox[a-z]-[\w-]{10,}|AKID\w{13,})/g,
      HIDDEN,
    ),
];

/** Masks keys, tokens, passwords and credentials in a text, which loses its colours. A masked text stays as it is. */
export function redact(text: string): string {
  return RULES.reduce((masked, rule) => rule(masked), text);
}
