import { DEFAULT_URL, SEARCH_SITE } from '#page/config/settings.ts';

/** The address that is meant by what was typed: the start page for nothing, a search for what is no address. */
export function normalizeInput(typed: string): string {
  const text = typed.trim();
  if (!text) return DEFAULT_URL;
  if (/^[a-z]+:\/\//i.test(text)) return text;
  if (/^\S+\.\S+$/.test(text)) return `https://${text}`;
  return `${SEARCH_SITE}/search?q=${encodeURIComponent(text)}`;
}
