import type { ToolStep } from '#bridge/agent.ts';
import { isQanTool } from './toolNames.ts';

/** Warns the user: without the bills a model invents its figures. */
export const withoutBills = (reason: string): string =>
  `This answer was written without your bills: ${reason.split('\n')[0]!.replace(/\.$/, '')}.`;

/** What accounts and groups are called. No amount comes from these. */
const TELLS_NAMES = /qan_(?:accounts|domains|bill_dims|bill_tag_keys)$/;

/**
 * The last error, if every read of the engine's data failed in this turn. Where it asked for amounts, those count alone: it
 * mostly begins with the names, and the engine may be gone right after them.
 */
export function dataFailure(steps: readonly ToolStep[]): string | undefined {
  const all = steps.filter(({ name }) => isQanTool(name));
  const ofAmounts = all.filter(({ name }) => !TELLS_NAMES.test(name));
  const reads = ofAmounts.length > 0 ? ofAmounts : all;
  return reads.every(({ status }) => status === 'failed') ? reads.at(-1)?.error : undefined;
}
