import type { AgentEngineEvent } from '#bridge/agent.ts';
import { createStructureSchema, planSchema, unitsFromDimensionSchema } from '#common/governanceTools.ts';
import { buildCreateStructureProposal, buildUnitsFromDimensionProposal } from './proposals.ts';

const INCOMPLETE = { error: 'incomplete arguments' };

function buildProposal(tool: string, input: unknown) {
  if (tool === 'propose_create_structure') {
    const { data } = createStructureSchema.safeParse(input);
    return data ? buildCreateStructureProposal(data) : INCOMPLETE;
  }
  if (tool === 'propose_units_from_dimension') {
    const { data } = unitsFromDimensionSchema.safeParse(input);
    return data ? buildUnitsFromDimensionProposal(data) : INCOMPLETE;
  }
  return undefined;
}

/**
 * What the page shows of a call to the plan and proposal tools, for engines that run them in a process of their own.
 * `advice` tells the user what to do when a proposal fails.
 */
export function uiToolEvent(tool: string, input: unknown, advice: string): AgentEngineEvent | undefined {
  if (tool === 'update_plan') {
    const { data: plan } = planSchema.safeParse(input);
    return plan && { type: 'plan', plan };
  }
  const built = buildProposal(tool, input);
  if (!built) return undefined;
  if ('block' in built) return { type: 'block', block: built.block };
  return { type: 'notice', message: `Couldn't create the proposal: ${built.error.replace(/\.$/, '')}. ${advice}` };
}
