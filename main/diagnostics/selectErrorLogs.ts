const MAX_LINES = 60;

export const isRequestId = (text: string): boolean => /^[\w-]{1,128}$/.test(text);

/** The last log lines that hold a request id as a whole word; without an id, those that tell of an error. */
export function selectErrorLogs(text: string, requestId?: string): string {
  if (requestId && !isRequestId(requestId)) return '';
  const wanted = requestId ? new RegExp(`(?<![\\w-])${requestId}(?![\\w-])`) : /\b(?:error|panic)\b/i;
  return text
    .split(/\r?\n/)
    .filter(line => wanted.test(line))
    .slice(-MAX_LINES)
    .join('\n');
}
