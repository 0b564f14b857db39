import type { ToolStep } from '#bridge/agent.ts';
import { WRITTEN_WITHOUT } from '#common/answerWarning.ts';
import { isQanTool } from './toolNames.ts';

/** Warns the user: without the bills a model invents its figures. */
export const withoutBills = (reason: string): string =>
  `${WRITTEN_WITHOUT}your bills: ${reason.split('\n')[0]!.replace(/\.$/, '')}.`;

/** The last error, if every read of the engine's data failed in this turn. */
export function dataFailure(steps: readonly ToolStep[]): string | undefined {
  const reads = steps.filter(({ name }) => isQanTool(name));
  return reads.every(({ status }) => status === 'failed') ? reads.at(-1)?.error : undefined;
}
