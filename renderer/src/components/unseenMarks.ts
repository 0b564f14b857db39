// What is put into a markdown text to be read as it was meant, and taken out of it once it is parsed. No text holds these.

/** Counts as a letter for the parser. */
export const LETTER = '\uE000';
/** Counts as a blank. */
const BLANK = '\uFEFF';
const UNSEEN = new RegExp(`[${LETTER}${BLANK}]`, 'g');

const PUNCTUATION = String.raw`\u3000-\u303F\uFF00-\uFF0F\uFF1A-\uFF20\uFF3B-\uFF40\uFF5B-\uFF65“”‘’…`;
const ADDRESS = new RegExp(`https?://[^\\s${LETTER}${PUNCTUATION}]+(?=[${LETTER}${PUNCTUATION}])`, 'g');

/**
 * A bare web address goes on to the next blank, and Chinese and Japanese sentences have none: "见https://a.test，然后…"
 * would be one address.
 */
export const endAddresses = (source: string): string => source.replace(ADDRESS, address => address + BLANK);

const TEXTS = ['value', 'url', 'title', 'alt'] as const;

interface Node extends Partial<Record<(typeof TEXTS)[number], string | null>> {
  children?: Node[];
}

export const withoutUnseen = () => clean;

function clean(node: Node): void {
  for (const key of TEXTS) {
    const text = node[key];
    if (text) node[key] = text.replace(UNSEEN, '');
  }
  node.children?.forEach(clean);
}
