const PREVIEW_LENGTH = 1200;
const PRIVATE_KEY = /(?:^|_)(?:token|secret|password|credential|authorization|api.?key|access.?key)(?:_|$)/i;

const hidePrivate = (key: string, value: unknown) => (PRIVATE_KEY.test(key) ? '[hidden]' : value);

function previewText(value: unknown): string | undefined {
  const isJson = typeof value === 'string' && /^\s*[[{]/.test(value);
  if (typeof value === 'string' && !isJson) return value;
  try {
    return JSON.stringify(isJson ? JSON.parse(value) : value, hidePrivate);
  } catch {
    // Half a result, or nothing that can be written: private values could not be told from others.
    return undefined;
  }
}

/** What the user sees of a tool's input or result, without its private values. */
export function toolPreview(value: unknown, limit = PREVIEW_LENGTH): string | undefined {
  if (value === undefined || value === null) return undefined;
  const text = previewText(value);
  if (!text || text === '{}' || text === '[]') return undefined;
  return text.length > limit ? `${text.slice(0, limit)}…` : text;
}
