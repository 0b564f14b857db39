/*
 * Asks a language model for a short cost brief and turns its answer into notes of a fixed shape.
 * Both exported generators take the same path: the summary goes out as JSON below a title and the
 * language, the answer is parsed, and its state is replaced by one computed from the daily
 * averages in that summary. An empty answer, one without readable JSON or one without a headline
 * throws, as does a failing `complete`.
 */
import type { BillAiNotes } from '#bridge/reports.ts';

type Complete = (prompt: string, systemPrompt: string) => Promise<string>;
type Summary = Record<string, unknown>;

const ANSWER = `Return only JSON in the requested language, in exactly this form:
{"state":"flat"|"up"|"down", "headline":"one concise sentence", "reasons":["zero to two short evidence bullets"], "advice":[], "checks":[]}`;

const PBILL_SYSTEM = `You are a FinOps adviser who writes a short cost brief for all cloud accounts.
Use only the supplied, computed billing evidence. Never invent numbers, causes, anomalies, usage or recommendations.
Compare daily averages when both are supplied. Do not compare a partial current month with a full previous month.
The top accounts and services are ranked by cost; that is no evidence of a change unless prior values are supplied.
Do not mention account ids or product codes when a readable name is available.
When the averages are missing, state the current total without asserting a trend.
${ANSWER}`;

const UBILL_SYSTEM = `You are a FinOps adviser who writes a short cost-allocation brief.
Use only the supplied evidence. Never invent causes, numbers or recommendations.
Compare daily averages only when both are present.
Do not call allocated totals savings or provider bills.
Resource and account lists are ranked by current cost; that does not imply a change.
When averages are missing, report the current total without asserting a trend.
${ANSWER}`;

const MAX_REASONS = 3;
const MAX_ADVICE = 2;
const MAX_CHECKS = 2;
const CHECK_LENGTH = 220;
/** A smaller relative change is none. */
const FLAT = 0.01;

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
/**
 * Entries that are no text become empty and are dropped before the cut, so they take no place:
 * `['a', 3, ' ', 'b']` with `most` 2 gives `['a', 'b']`.
 */
const textsOf = (value: unknown, most: number) =>
  Array.isArray(value) ? value.map(textOf).filter(Boolean).slice(0, most) : [];

/** Reads the JSON object in a model's answer, whatever stands around it. */
export function parse(answer: string): BillAiNotes {
  // Cuts from the first "{" to the last "}", which removes code fences and prose around the
  // object. Without any brace the slice is empty and `JSON.parse` throws.
  const found = JSON.parse(answer.slice(answer.indexOf('{'), answer.lastIndexOf('}') + 1)) as Summary;
  const notes = (found.notes ?? {}) as Summary;
  const states = ['flat', 'up', 'down', 'anomaly'] as const;
  // A field of the wrong type costs only itself: an unknown state becomes `flat`, a missing text
  // ''. A check needs both a service and a text, and null entries are read as empty ones and
  // dropped.
  return {
    state: states.find(state => state === found.state) ?? 'flat',
    headline: textOf(found.headline),
    reasons: textsOf(found.reasons, MAX_REASONS),
    notes: {
      daily: textOf(notes.daily),
      services: textOf(notes.services),
      drivers: textOf(notes.drivers),
      changes: textOf(notes.changes),
      anomaly: textOf(notes.anomaly),
    },
    advice: textsOf(found.advice, MAX_REASONS).slice(0, MAX_ADVICE),
    checks: (Array.isArray(found.checks) ? (found.checks as (Summary | null)[]) : [])
      .map(check => ({ service: textOf(check?.service), text: textOf(check?.text).slice(0, CHECK_LENGTH) }))
      .filter(({ service, text }) => service && text)
      .slice(0, MAX_CHECKS),
  };
}

/** The trend is a matter of numbers, not of the model's opinion. */
function trendOf({ dailyAverage, previousDailyAverage }: Summary): BillAiNotes['state'] {
  // The earlier average is the divisor below, so zero, negative numbers and NaN end here, as
  // missing averages do.
  if (typeof dailyAverage !== 'number' || typeof previousDailyAverage !== 'number' || !(previousDailyAverage > 0)) {
    return 'flat';
  }
  const change = (dailyAverage - previousDailyAverage) / previousDailyAverage;
  // From 100 to 100.5 the change is 0.005 and counts as `flat`; from 100 to 110 it is 0.1, so
  // `up`. A change of exactly `FLAT` is no longer flat.
  if (Math.abs(change) < FLAT) return 'flat';
  return change > 0 ? 'up' : 'down';
}

async function generate(
  title: string,
  systemPrompt: string,
  summary: Summary,
  complete: Complete,
  language: string,
): Promise<BillAiNotes> {
  const answer = await complete(`Language: ${language}\n${title}\n${JSON.stringify(summary)}`, systemPrompt);
  // Checked before parsing, so that an empty answer gets this message and not a syntax error.
  if (!answer.trim()) throw new Error('the model returned nothing');
  const notes = parse(answer);
  if (!notes.headline) throw new Error('AI analysis returned no summary');
  // The order matters: the spread comes first, so the computed state and the empty checks replace
  // whatever the model wrote.
  return { ...notes, state: trendOf(summary), checks: [] };
}

export async function generatePBillAi(summary: Summary, complete: Complete, language: string): Promise<BillAiNotes> {
  const notes = await generate('All-accounts billing summary:', PBILL_SYSTEM, summary, complete, language);
  // Advice is dropped even if the model gives some; the allocation brief below keeps up to
  // `MAX_ADVICE` entries.
  return { ...notes, advice: [] };
}

export const generateUBillAi = (summary: Summary, complete: Complete, language: string): Promise<BillAiNotes> =>
  generate('Allocation scope summary:', UBILL_SYSTEM, summary, complete, language);
