// The tools by which the agent shows its plan and proposes changes, as every model is offered them.
import { z } from 'zod';
import { modelInput } from './modelInput.ts';

/**
 * Refuses the empty string only: nothing is trimmed, so a single space passes.
 */
const filled = z.string().min(1);
/**
 * Shared by both proposing tools, so a change here alters what each of them accepts.
 */
const newDomain = modelInput({ name: filled, desc: z.string().optional() });

/**
 * A plan needs two to five steps, so a task of a single step can't be shown as one. The limits on
 * titles count characters.
 */
export const planSchema = modelInput({
  title: filled.max(100).describe("A short, user-facing title of the task, in the user's language"),
  steps: z
    .array(modelInput({ title: filled.max(120), status: z.enum(['pending', 'running', 'completed']) }))
    .min(2)
    .max(5),
});

/**
 * Both fields are optional, so an empty object passes the schema. That at least one is given, and
 * that parents exist, depends on several fields at once and is left to structureProblem.
 */
export const createStructureSchema = modelInput({
  newDomain: newDomain
    .optional()
    .describe(
      'Create a new domain (集合). Omit it to add units to the domain that is open in the page. For several new ones call the tool once for each, all at the same time.',
    ),
  newUnits: z
    .array(
      modelInput({
        name: filled,
        parent: z
          .string()
          .optional()
          .describe(
            'Name of another entry of newUnits to nest this one under. Omitted: top level. To nest it under a unit that exists, make entries of that one and of each above it, too: they stay as they are.',
          ),
      }),
    )
    .optional()
    .describe(
      'The new units (单元). For bulk creation from a tag: one entry per tag value, with names read from the data.',
    ),
});

/** Why this can't be proposed, for the model, which corrects its call. */
export function structureProblem({
  newDomain,
  newUnits: units = [],
}: z.infer<typeof createStructureSchema>): string | undefined {
  // An empty list counts like a missing one, while a new domain without units is a complete
  // proposal.
  if (!newDomain && units.length === 0) {
    return 'Nothing to create: give at least one of newDomain (new domain), newUnits (new units) or accounts (allocation mapping).';
  }
  // All names are gathered before any parent is looked up, so a unit may come before its parent in
  // the list. Names must match exactly, including case.
  const names = new Set(units.map(({ name }) => name));
  // A missing or empty parent means top level and is no error. Given only a unit "Dev" with parent
  // "IT", the result has one line, saying that "IT" is not in newUnits.
  const errors = units
    .filter(({ parent }) => parent && !names.has(parent))
    .map(({ name, parent }) => `New unit "${name}" has parent "${parent}", which is not in newUnits`);
  // Reports every unknown parent at once, one per line, so that the model can correct them in a
  // single further call. Undefined means that nothing was found.
  return errors.length > 0 ? `Proposal failed validation:${errors.map(each => `\n- ${each}`).join('')}` : undefined;
}

/**
 * Takes no values, only where to find them: an account and a dimension. Both must be filled, but
 * whether they exist can't be seen from the schema.
 */
export const unitsFromDimensionSchema = modelInput({
  accountId: filled.describe('Id of the cloud account whose dimension values become units'),
  dimension: filled.describe(
    'A group-by name (such as service or region) or the key of a cloud tag. Each of its values becomes a unit. Not a virtual tag: give its values to propose_create_structure.',
  ),
  newDomain: newDomain.optional().describe('Optionally create the units under a new domain (集合)'),
});

/**
 * The keys are the names by which the tools are called, and descriptions refer to them in plain
 * text, as to propose_create_structure. Renaming a key means changing those strings too, or the
 * model is sent to a tool that isn't there.
 */
export const governanceTools = {
  update_plan: {
    inputSchema: planSchema,
    description: [
      'Creates or updates the short plan that the user sees of a multi-step task.',
      'Keep the title and the step titles the same across updates, and mark each step pending, running or completed.',
      'Not for simple questions. It is progress information, not private reasoning.',
    ].join(' '),
  },
  propose_create_structure: {
    inputSchema: createStructureSchema,
    description: [
      'Proposes allocation containers: a domain (集合) and/or units (单元), for requests that name them, such as',
      '"创建一个叫“研发”的集合", "加一个“市场部”单元" or one unit per tag or service value ("按标签每个值建一个单元").',
      'It makes a proposal that the user must confirm and never applies anything.',
      'For bulk creation from a tag key or a dimension, first read the real values of the account with qan_bill_dims or',
      'qan_bill_tag_keys, then pass one unit per value as a flat list of names; never invent values.',
      "A unit's parent is the name of another new unit.",
    ].join(' '),
  },
  propose_units_from_dimension: {
    inputSchema: unitsFromDimensionSchema,
    description: [
      'Proposes one unit (单元) per value of a dimension: per service, per region, per value of a tag.',
      "The right tool whenever the units are a dimension's values. Give only the account id and the dimension:",
      'the values are read from the bills when the user confirms, so neither read nor list them.',
      'It knows the values of this one account alone. Where the user means several accounts, read the values with',
      'qan_bills (type "all", groupBy such as "tag::KEY", top 200) and give them to propose_create_structure.',
    ].join(' '),
  },
};
