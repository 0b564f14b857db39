/**
 * Turns whatever was thrown into one line: the status, the message, the vendor's own words, the
 * address, then the causes by recursion. Response texts and causes that an earlier part already
 * contains are left out, so the order of gathering matters.
 */
const UNKNOWN = 'Unknown error';
const DETAIL_LENGTH = 500;
const MOST_CAUSES = 3;

interface Failure {
  statusCode?: unknown;
  status?: unknown;
  message?: unknown;
  responseBody?: unknown;
  data?: unknown;
  url?: unknown;
  cause?: unknown;
}
const isFilled = (text: unknown): text is string => typeof text === 'string' && text !== '';

function responseDetail({ responseBody, data }: Failure): string {
  const body = typeof responseBody === 'string' ? responseBody : data === undefined ? '' : (JSON.stringify(data) ?? '');
  try {
    const parsed = JSON.parse(body) as { error?: { message?: unknown }; message?: unknown } | null;
    const said = [parsed?.error?.message, parsed?.message].find(isFilled);
    if (said) return said;
  } catch {
    // Pages and plain texts are answers too.
  }
  // Reached without a usable message: the raw body is cut, while a message found above is returned
  // whole.
  return body.slice(0, DETAIL_LENGTH);
}

function plainForm(failure: unknown): string {
  try {
    // Conversion itself can throw, as for an object without a prototype.
    return String(failure);
  } catch {
    return UNKNOWN;
  }
}

/** One line of text for whatever an engine or a provider failed with, its causes included. */
export function describeError(failure: unknown, depth = 0): string {
  if (failure === undefined || failure === null) return UNKNOWN;
  if (typeof failure === 'string') return failure;
  const { statusCode, status, message, url, cause } = failure as Failure;
  const parts: string[] = [];
  const addNew = (text: string) => {
    // This works one way: a longer text that contains an earlier part is still added.
    if (text && !parts.some(part => part.includes(text))) parts.push(text);
  };
  const code = [statusCode, status].find(value => typeof value === 'number');
  if (code !== undefined) parts.push(`HTTP ${code}`);
  if (isFilled(message)) parts.push(message);
  addNew(responseDetail(failure));
  if (isFilled(url)) parts.push(`@ ${url}`);
  // Depths 0, 1 and 2 go on, which also ends a cause that refers to itself.
  if (cause !== undefined && cause !== null && depth < MOST_CAUSES) {
    const reason = describeError(cause, depth + 1);
    if (reason !== UNKNOWN) addNew(reason);
  }
  return parts.join(' · ') || plainForm(failure);
}
