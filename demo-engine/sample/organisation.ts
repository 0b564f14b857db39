// The people, cost centres, tags and channels of the sample company.
import { everyone } from '../access.ts';
import type { Queries } from '../database.ts';
import { addRecord, workspace } from '../records.ts';
import { sql } from '../sql.ts';
import { addSpecialMonths, divideCosts, type DividedAccount } from './allocation.ts';
import { addVirtualTags } from './virtualTags.ts';

/** Colleagues who share what they look after. They have no password, so nobody can sign in as them. */
const colleagues = [
  { id: 'u-ines', email: 'ines.okafor@larkfield.example', name: 'Ines Okafor' },
  { id: 'u-tomas', email: 'tomas.rehn@larkfield.example', name: 'Tomas Rehn' },
  { id: 'u-mei', email: 'mei.lindqvist@larkfield.example', name: 'Mei Lindqvist' },
];

type Centre = { id: string; name: string; teams?: string[]; below?: Centre[] };

const group: Centre[] = [
  {
    id: 'unit-commerce',
    name: 'Commerce',
    below: [
      {
        id: 'unit-web',
        name: 'Web shop',
        teams: ['web-shop'],
        below: [
          {
            id: 'unit-checkout',
            name: 'Checkout',
            teams: ['payments'],
            below: [{ id: 'unit-fraud', name: 'Fraud checks' }],
          },
          { id: 'unit-content', name: 'Content and images', teams: ['marketing'] },
        ],
      },
      { id: 'unit-mobile', name: 'Mobile app', teams: ['mobile'] },
    ],
  },
  { id: 'unit-data', name: 'Data and insight', teams: ['data'] },
  { id: 'unit-logistics', name: 'Logistics', teams: ['logistics'] },
  {
    id: 'unit-corporate',
    name: 'Corporate',
    below: [
      { id: 'unit-finance', name: 'Finance', teams: ['finance'] },
      { id: 'unit-finland', name: 'Fin' },
    ],
  },
];

const platforms: Centre[] = [
  { id: 'unit-platform', name: 'Platform engineering', teams: ['platform'] },
  { id: 'unit-support', name: 'Workplace and support', teams: ['support'] },
];

const operations: Centre[] = [
  { id: 'unit-robotics', name: 'Robotics', teams: ['logistics'] },
  { id: 'unit-research', name: 'Research', teams: ['research'] },
];

type Organisation = { id: string; name: string; owner?: string; centres: Centre[]; accounts: DividedAccount[] };

const byDimension = (accountId: string): DividedAccount => ({ accountId, mode: 'dim' });

const organisations: Organisation[] = [
  {
    id: 'org-larkfield',
    name: 'Larkfield Group',
    centres: group,
    accounts: [
      {
        ...byDimension('acc-aws-shop'),
        subscriptions: [
          { unitId: 'unit-web', coverage: 0.6 },
          { unitId: 'unit-checkout', coverage: 0.25 },
          { unitId: 'unit-mobile', coverage: 0.15 },
        ],
      },
      { accountId: 'acc-ali-china', mode: 'vtag', key: '业务线' },
      { accountId: 'acc-azure-office', mode: 'resource' },
      { accountId: 'acc-gcp-data', mode: 'tag', key: 'team' },
      byDimension('acc-aws-staging'),
      byDimension('acc-tencent-mini'),
      { ...byDimension('acc-azure-robotics'), rbacAccessId: 'rta-robotics' },
    ],
  },
  {
    id: 'org-platforms',
    name: 'Shared platforms',
    centres: platforms,
    accounts: [byDimension('acc-aws-shop'), byDimension('acc-azure-office')],
  },
  {
    id: 'org-operations',
    name: 'Larkfield Operations',
    owner: 'u-ines',
    centres: operations,
    accounts: [byDimension('acc-aws-research'), byDimension('acc-azure-robotics')],
  },
];

export async function addOrganisation(queries: Queries, today: string): Promise<void> {
  for (const { id, email, name } of colleagues) {
    await queries.rows(sql`
      insert into users (id, email, full_name, language, state, password) values (${id}, ${email}, ${name}, 'en', 'active', '')
      on conflict do nothing`);
  }
  for (const organisation of organisations) await addCentres(queries, organisation);
  await addRecord(
    queries,
    'mount',
    {
      domainId: 'org-larkfield',
      parentId: 'unit-corporate',
      domainIdRemote: 'org-platforms',
      unitIdRemote: 'unit-platform',
      rulesetIdRemote: 'rules-org-platforms',
      nameOverride: 'Platform (shared)',
    },
    { id: 'mount-platform' },
  );
  // What this one stood for was dissolved.
  await addRecord(
    queries,
    'mount',
    {
      domainId: 'org-larkfield',
      parentId: '',
      domainIdRemote: 'org-platforms',
      unitIdRemote: 'unit-laboratory',
      rulesetIdRemote: 'rules-org-platforms',
      nameOverride: 'Laboratory',
    },
    { id: 'mount-laboratory' },
  );
  await addVirtualTags(queries);
  await addSharing(queries);
  for (const { id, centres, accounts } of organisations) {
    await divideCosts(
      { database: queries, today },
      { rulesetId: `rules-${id}`, units: unitsOfTeams(centres), accounts },
    );
  }
  await addSpecialMonths({ database: queries, today }, 'rules-org-larkfield');
}

async function addCentres(queries: Queries, { id, name, owner = workspace, centres }: Organisation): Promise<void> {
  await addRecord(queries, 'domain', { name, desc: '' }, { id, owner });
  await addRecord(queries, 'ruleset', { domainId: id, name: 'By team' }, { id: `rules-${id}`, owner });
  const add = async (list: Centre[], parentId: string): Promise<void> => {
    for (const { id: unitId, name: unitName, below = [] } of list) {
      await addRecord(queries, 'unit', { domainId: id, parentId, name: unitName, desc: '' }, { id: unitId, owner });
      await add(below, unitId);
    }
  };
  await add(centres, '');
}

/** The cost centre that pays for each team. */
const unitsOfTeams = (centres: readonly Centre[]): Map<string, string> =>
  new Map(
    centres.flatMap(({ id, teams = [], below = [] }) => [
      ...teams.map(team => [team, id] as const),
      ...unitsOfTeams(below),
    ]),
  );

/** A colleague shares accounts and cost centres with everyone, some directly and some with a team. */
async function addSharing(queries: Queries): Promise<void> {
  const owner = 'u-ines';
  await addRecord(
    queries,
    'recipient',
    { userId: everyone, userName: 'Everyone', userEmail: '' },
    { id: 'rcp-everyone', owner },
  );
  const team = { teamName: 'Cost review', teamDesc: 'Meets on the first Tuesday', members: ['rcp-everyone'] };
  await addRecord(queries, 'team', team, { id: 'team-cost-review', owner });
  const unit = { domainId: 'org-operations', unitId: 'unit-robotics' };
  const whole = { domainId: 'org-operations', unitId: '' };
  const filtered = {
    dimensions: [{ key: 'service', values: ['Microsoft.Compute/virtualMachines', 'Microsoft.Sql/servers'] }],
  };
  const grants = [
    ['ra-research', 'rcp-everyone', 'account', 'acc-aws-research', {}],
    ['ra-robotics-unit', 'rcp-everyone', 'unit', 'unit-robotics', unit],
    ['rta-robotics', 'team-cost-review', 'account', 'acc-azure-robotics', filtered],
    ['rta-operations', 'team-cost-review', 'unit', 'org-operations', whole],
  ] as const;
  for (const [id, holderId, targetType, targetId, attributes] of grants) {
    await addRecord(
      queries,
      'grant',
      { holderId, targetType, targetId, attributes: structuredClone(attributes) },
      { id, owner },
    );
  }

  // And what the workspace itself shares.
  for (const { id, email, name } of colleagues.slice(1)) {
    await addRecord(queries, 'recipient', { userId: id, userName: name, userEmail: email }, { id: `rcp-${id}` });
  }
  const finance = { teamName: 'Finance', teamDesc: 'Month-end closing', members: ['rcp-u-tomas', 'rcp-u-mei'] };
  await addRecord(queries, 'team', finance, { id: 'team-finance' });
  const shop = {
    holderId: 'team-finance',
    targetType: 'account',
    targetId: 'acc-aws-shop',
    attributes: {},
    role: 'viewer',
  } as const;
  await addRecord(queries, 'grant', shop, { id: 'rta-shop' });
}
