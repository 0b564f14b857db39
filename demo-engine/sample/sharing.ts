// The people of the sample company, and what they share.
import type { Queries } from '../database.ts';
import { addRecord, type GrantRecord, workspace } from '../records.ts';
import { sql } from '../sql.ts';
import { protect } from '../users.ts';

/**
 * Order in the list matters: addSharing takes the first entry as Nora and the second as Ines.
 */
type Person = { id: string; email: string; name: string; signsIn?: boolean };

/** Those who sign in have accounts of their own. */
const people: Person[] = [
  { id: workspace, email: 'nora.halvorsen@larkfield.example', name: 'Nora Halvorsen', signsIn: true },
  { id: 'u-ines', email: 'ines.okafor@larkfield.example', name: 'Ines Okafor', signsIn: true },
  { id: 'u-tomas', email: 'tomas.rehn@larkfield.example', name: 'Tomas Rehn', signsIn: true },
  { id: 'u-mei', email: 'mei.lindqvist@larkfield.example', name: 'Mei Lindqvist' },
  { id: 'u-jonas', email: 'jonas.bergstrom@larkfield.example', name: 'Jonas Bergström' },
  { id: 'u-chen', email: 'chen.xiao@larkfield.example', name: '陈晓' },
  { id: 'u-audit', email: 'cloud-costs@auditors.example', name: '' },
];

/**
 * The ids carry meaning that addGrants reads from their prefixes: "rta" at the start of the
 * grant's id brings a role, "acc-" at the start of the target's makes it an account. A new entry
 * has to keep to both.
 */
type Grant = [id: string, holderId: string, targetId: string, attributes?: GrantRecord['attributes']];

/** What Ines shares with Nora. */
const received: Grant[] = [
  ['ra-research', 'rcp-nora', 'acc-aws-research'],
  ['ra-robotics-unit', 'rcp-nora', 'unit-robotics', { domainId: 'org-operations', unitId: 'unit-robotics' }],
  [
    'rta-robotics',
    'team-cost-review',
    'acc-azure-robotics',
    { dimensions: [{ key: 'service', values: ['Virtual Machines', 'SQL Database'] }] },
  ],
  ['rta-operations', 'team-cost-review', 'org-operations', { domainId: 'org-operations', unitId: '' }],
];

/** What Nora shares. */
const given: Grant[] = [
  ['rta-shop', 'team-finance', 'acc-aws-shop'],
  ['rta-office', 'team-finance', 'acc-azure-office'],
  ['rta-larkfield', 'team-month-end', 'org-larkfield', { domainId: 'org-larkfield', unitId: '' }],
  ['ra-shop-tomas', 'rcp-u-tomas', 'acc-aws-shop'],
  [
    'ra-china-tomas',
    'rcp-u-tomas',
    'acc-ali-china',
    {
      dimensions: [{ key: 'service', values: ['Elastic Compute Service', 'ApsaraDB RDS'] }],
      tag: { key: 'team', values: ['logistics'] },
    },
  ],
  ['ra-data-tomas', 'rcp-u-tomas', 'unit-data', { domainId: 'org-larkfield', unitId: 'unit-data' }],
  ['ra-platforms-tomas', 'rcp-u-tomas', 'org-platforms', { domainId: 'org-platforms', unitId: '' }],
  ['ra-data-mei', 'rcp-u-mei', 'acc-gcp-data', { dimensions: [], tag: { key: 'team', values: ['data'] } }],
  ['ra-china-chen', 'rcp-u-chen', 'acc-ali-china'],
];

/**
 * Users come first, then each side's recipients, teams and grants, so that the ids named in a
 * team's members or as a grant's holder already exist when they are used.
 */
export async function addSharing(queries: Queries, password: string): Promise<void> {
  for (const { id, email, name, signsIn } of people) {
    // Without a password nobody can sign in.
    const stored = signsIn ? await protect(password) : '';
    // A conflict on the id or, by the index on lower(email), on the address in any case leaves the
    // present row as it is. Its password stays too, even if this call brings another one.
    await queries.rows(sql`
      insert into users (id, email, full_name, language, state, password) values (${id}, ${email}, ${name}, 'en', 'active', ${stored})
      on conflict do nothing`);
  }
  // The cast only quiets the compiler. If the list were reordered, somebody else would become
  // rcp-nora and the owner of what is received.
  const [nora, inesOkafor, ...others] = people as [Person, Person, ...Person[]];
  const recipientOf = ({ id, name, email }: Person) => ({ userId: id, userName: name, userEmail: email });
  const ines = { owner: inesOkafor.id };
  await addRecord(queries, 'recipient', recipientOf(nora), { id: 'rcp-nora', ...ines });
  const review = { teamName: 'Cost review', teamDesc: 'Meets on the first Tuesday', members: ['rcp-nora'] };
  await addRecord(queries, 'team', review, { id: 'team-cost-review', ...ines });
  await addGrants(queries, received, ines);

  // The prefix goes before the whole user id: u-tomas becomes rcp-u-tomas, the holder named in the
  // grants given. Nora's recipient, rcp-nora, doesn't follow this pattern.
  for (const person of others) await addRecord(queries, 'recipient', recipientOf(person), { id: `rcp-${person.id}` });
  const finance = { teamName: 'Finance', teamDesc: 'Month-end closing', members: ['rcp-u-tomas', 'rcp-u-mei'] };
  await addRecord(queries, 'team', finance, { id: 'team-finance' });
  const monthEnd = { teamName: 'Month-end review', teamDesc: '', members: ['rcp-u-tomas', 'rcp-u-jonas'] };
  await addRecord(queries, 'team', monthEnd, { id: 'team-month-end' });
  await addGrants(queries, given);
}

/**
 * Without an owner in by, nothing is spread into the options and addRecord gets the id alone.
 */
async function addGrants(queries: Queries, grants: Grant[], by?: { owner: string }): Promise<void> {
  for (const [id, holderId, targetId, attributes = {}] of grants) {
    // Whole organisations count as units as well: both unit-robotics and org-operations give
    // "unit", acc-aws-shop gives "account".
    const targetType = targetId.startsWith('acc-') ? 'account' : 'unit';
    // Spreading false adds nothing, so ra-research gets no role field at all, while rta-shop gets
    // the role of viewer. In the lists above, the ids with rta are just those held by teams.
    const role = id.startsWith('rta') && { role: 'viewer' };
    await addRecord(queries, 'grant', { holderId, targetType, targetId, attributes, ...role }, { id, ...by });
  }
}
