/*
 * Turns checked tool input into blocks that the user can confirm. Each builder words a title, a
 * summary and a list of creations, then hands them to `proposal` with the `apply` data that
 * describes the change. Nothing is written here. Structures can be refused with an error, while
 * units by dimension always give a block.
 */
import { randomUUID } from 'node:crypto';
import type { z } from 'zod';
import type { ProposalApply, ProposalBlockSpec } from '#bridge/agent.ts';
import {
  type createStructureSchema,
  structureProblem,
  type unitsFromDimensionSchema,
} from '#common/governanceTools.ts';

/**
 * A fresh id is drawn on every call, so equal inputs still give separate proposals. The block's
 * kind stays 'allocation' even when `apply` is of another kind.
 */
function proposal(title: string, summary: string, creates: string[], apply: ProposalApply): ProposalBlockSpec {
  return {
    type: 'proposal',
    kind: 'allocation',
    proposalId: randomUUID(),
    title,
    summary,
    preview: { creates, columns: [], rows: [] },
    apply,
  };
}

const createsDomain = (name: string) => `Create cost domain "${name}"`;

export function buildCreateStructureProposal({
  newDomain,
  newUnits,
}: z.infer<typeof createStructureSchema>): { block: ProposalBlockSpec } | { error: string } {
  // The empty list serves the wording; the check and `apply` get `newUnits` as it came.
  const units = newUnits ?? [];
  const error = structureProblem({ newDomain, newUnits });
  if (error) return { error };
  const creates = [
    ...(newDomain ? [createsDomain(newDomain.name)] : []),
    ...units.map(({ name, parent }) => `Create unit "${name}" (${parent ? `under "${parent}"` : 'top level'})`),
  ];
  // A domain alone is named in the title, also when `newUnits` is an empty list. With units, the
  // title names the sorts of things and leaves the names to the summary.
  const title =
    newDomain && units.length === 0
      ? createsDomain(newDomain.name)
      : `Create ${newDomain ? 'cost domain and ' : ''}units`;
  const summary = `${creates.join('; ')}. Nothing is created until you confirm; existing settings are not changed.`;
  // Spreading undefined adds no key, so `apply` holds just the parts that were given.
  return {
    block: proposal(title, summary, creates, {
      kind: 'allocation',
      ...(newDomain && { newDomain }),
      ...(newUnits && { newUnits }),
      accounts: [],
    }),
  };
}

export function buildUnitsFromDimensionProposal({
  accountId,
  dimension,
  newDomain,
}: z.infer<typeof unitsFromDimensionSchema>): { block: ProposalBlockSpec } {
  // Without a new domain the units go to the one that is current.
  const scope = newDomain ? `new cost domain "${newDomain.name}"` : 'the current cost domain';
  const summary = `In ${scope}, create one unit for each value of "${dimension}" on account ${accountId}. Values are read from the current bill when you confirm; existing settings are not changed.`;
  const creates = [
    ...(newDomain ? [createsDomain(newDomain.name)] : []),
    `One unit per value of "${dimension}" (expanded from the bill on confirm)`,
  ];
  return {
    block: proposal(`Create units by dimension "${dimension}"`, summary, creates, {
      kind: 'units-from-dimension',
      accountId,
      dimension,
      ...(newDomain && { newDomain }),
    }),
  };
}
