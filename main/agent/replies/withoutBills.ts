import type { ToolStep } from '#bridge/agent.ts';
import { isQanTool } from './toolNames.ts';

/** What a model says of costs that it couldn't read is invented. */
export const withoutBills = (reason: string): string =>
  `⚠️ This answer was written without your bills: ${reason.split('\n')[0]!.replace(/\.$/, '')}.`;

/** Why the data was not to be had, if a turn asked for it and never got any. */
export function dataFailure(steps: readonly ToolStep[]): string | undefined {
  const reads = steps.filter(({ name }) => isQanTool(name));
  return reads.every(({ status }) => status === 'failed') ? reads.at(-1)?.error : undefined;
}
