// The people of the sample company, and what they share.
import { everyone } from '../access.ts';
import type { Queries } from '../database.ts';
import { addRecord, type GrantRecord } from '../records.ts';
import { sql } from '../sql.ts';

/** They have no password, so nobody can sign in as them. */
const colleagues = [
  { id: 'u-ines', email: 'ines.okafor@larkfield.example', name: 'Ines Okafor' },
  { id: 'u-tomas', email: 'tomas.rehn@larkfield.example', name: 'Tomas Rehn' },
  { id: 'u-mei', email: 'mei.lindqvist@larkfield.example', name: 'Mei Lindqvist' },
  { id: 'u-jonas', email: 'jonas.bergstrom@larkfield.example', name: 'Jonas Bergström' },
  { id: 'u-chen', email: 'chen.xiao@larkfield.example', name: '陈晓' },
  { id: 'u-audit', email: 'cloud-costs@auditors.example', name: '' },
];

type Grant = [id: string, holderId: string, targetId: string, attributes?: GrantRecord['attributes']];

/** What Ines shares with everyone who signs in. */
const received: Grant[] = [
  ['ra-research', 'rcp-everyone', 'acc-aws-research'],
  ['ra-robotics-unit', 'rcp-everyone', 'unit-robotics', { domainId: 'org-operations', unitId: 'unit-robotics' }],
  [
    'rta-robotics',
    'team-cost-review',
    'acc-azure-robotics',
    { dimensions: [{ key: 'service', values: ['Virtual Machines', 'SQL Database'] }] },
  ],
  ['rta-operations', 'team-cost-review', 'org-operations', { domainId: 'org-operations', unitId: '' }],
];

/** What the workspace itself shares. */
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

export async function addSharing(queries: Queries): Promise<void> {
  for (const { id, email, name } of colleagues) {
    await queries.rows(sql`
      insert into users (id, email, full_name, language, state, password) values (${id}, ${email}, ${name}, 'en', 'active', '')
      on conflict do nothing`);
  }
  const ines = { owner: 'u-ines' };
  const all = { userId: everyone, userName: 'Everyone', userEmail: '' };
  await addRecord(queries, 'recipient', all, { id: 'rcp-everyone', ...ines });
  const review = { teamName: 'Cost review', teamDesc: 'Meets on the first Tuesday', members: ['rcp-everyone'] };
  await addRecord(queries, 'team', review, { id: 'team-cost-review', ...ines });
  await addGrants(queries, received, ines);

  for (const { id, email, name } of colleagues.slice(1)) {
    await addRecord(queries, 'recipient', { userId: id, userName: name, userEmail: email }, { id: `rcp-${id}` });
  }
  const finance = { teamName: 'Finance', teamDesc: 'Month-end closing', members: ['rcp-u-tomas', 'rcp-u-mei'] };
  await addRecord(queries, 'team', finance, { id: 'team-finance' });
  const monthEnd = { teamName: 'Month-end review', teamDesc: '', members: ['rcp-u-tomas', 'rcp-u-jonas'] };
  await addRecord(queries, 'team', monthEnd, { id: 'team-month-end' });
  await addGrants(queries, given);
}

async function addGrants(queries: Queries, grants: Grant[], by?: { owner: string }): Promise<void> {
  for (const [id, holderId, targetId, attributes = {}] of grants) {
    const targetType = targetId.startsWith('acc-') ? 'account' : 'unit';
    const role = id.startsWith('rta') && { role: 'viewer' };
    await addRecord(queries, 'grant', { holderId, targetType, targetId, attributes, ...role }, { id, ...by });
  }
}
