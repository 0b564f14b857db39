import { LETTER } from '#page/components/unseenMarks.ts';
import { CODE } from './normalizeEmphasis.ts';

/** The marks of list items: "- ", "2. ". */
const ITEMS = String.raw`(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)`;
/** A quote that begins with a figure has a blank before it, and stands in no list. */
const LIMIT = String.raw`[ \t]*(?:${ITEMS}+(?=>=?[ \t]*[$€£¥]?\d)|(?:>[ \t]+)*(?=>(?:=|[$€£¥]?\d)))`;
/** Not where a link leads, nor a footnote. */
const LABEL = String.raw`[ \t>]*${ITEMS}*(?=\[[^\]\n^][^\]\n]*\]:(?!\s*<?(?:(?:https?|mailto|file):|www\.|[/#.])))`;
/** "- 900 €", "+ **$1,200**", "- CHF 900". */
const CHANGE = String.raw`[-+][ \t]+(?:\*\*)?(?:[A-Z]{3}[ \u00A0]|[A-Z]{0,2}[$€£¥])?\d.*`;
/** Lines of one indent that begin with a sign and a figure. */
const CHANGES = new RegExp(String.raw`${CODE.source}|^(?<indent>[ \t]*)${CHANGE}(?:\n\k<indent>${CHANGE})+`, 'gm');
const STARTS = new RegExp(`${CODE.source}|^(?<marks>${LIMIT}|${LABEL})`, 'gim');

/**
 * Markdown takes ">90 %" at the start of a line for a quote of "90 %", and "[EC2]: $500", or a whole Chinese sentence behind such
 * a label, for the address of a link, which nobody sees. Here they are what they say.
 */
export const normalizeLineStarts = (source: string): string =>
  source.replace(STARTS, (text, ...rest) => {
    const { marks } = rest.at(-1) as { marks?: string };
    return marks === undefined ? text : marks + LETTER;
  });

/**
 * Of "+ 1,200 EC2" above "- 900 S3" markdown takes both signs for the dots of a list: what has fallen would seem to have risen.
 * Each gets a dot of its own. A list has one sign for all its items.
 */
export const normalizeChanges = (source: string): string =>
  source.replace(CHANGES, (text, ...rest) => {
    const { indent } = rest.at(-1) as { indent?: string };
    const signs = new Set(text.split('\n').map(line => line.trim()[0]));
    return indent === undefined || signs.size < 2 ? text : text.replace(/^([ \t]*)([-+])/gm, `$1- ${LETTER}$2`);
  });
