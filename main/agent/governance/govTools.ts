import type { z } from 'zod';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { governanceTools } from '#common/governanceTools.ts';
import { buildCreateStructureProposal, buildUnitsFromDimensionProposal } from './proposals.ts';

/** What the model reads of its call. */
interface Answer {
  text: string;
  isError?: boolean;
}
export interface GovernanceTool {
  description: string;
  inputSchema: z.ZodObject;
  /** Takes input that its schema has passed. */
  handler: (input: unknown) => Answer;
}
type ToolName = keyof typeof governanceTools;

const awaiting = (proposal: string) =>
  `(${proposal} proposal generated and awaiting the user's confirmation. Do not call again, and do not claim anything was saved.)`;

/** The plan and proposal tools of one run. They show the user what they are given; nothing is ever applied here. */
export function govTools(onEvent: (event: AgentEngineEvent) => void): Record<ToolName, GovernanceTool> {
  const tool = <Name extends ToolName>(
    name: Name,
    handler: (input: z.infer<(typeof governanceTools)[Name]['inputSchema']>) => Answer,
  ): GovernanceTool => ({ ...governanceTools[name], handler: handler as GovernanceTool['handler'] });
  return {
    update_plan: tool('update_plan', plan => {
      onEvent({ type: 'plan', plan });
      return { text: 'Plan updated. Carry on, and update the plan as progress changes.' };
    }),
    propose_create_structure: tool('propose_create_structure', input => {
      const built = buildCreateStructureProposal(input);
      if ('error' in built) return { text: built.error, isError: true };
      onEvent({ type: 'block', block: built.block });
      return { text: awaiting('Create') };
    }),
    propose_units_from_dimension: tool('propose_units_from_dimension', input => {
      onEvent({ type: 'block', ...buildUnitsFromDimensionProposal(input) });
      return { text: awaiting('Unit') };
    }),
  };
}
