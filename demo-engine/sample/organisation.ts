// The cost centres, tags and channels of the sample company.
import type { Queries } from '../database.ts';
import { addRecord, workspace } from '../records.ts';
import { addSpecialMonths, divideCosts, type DividedAccount } from './allocation.ts';
import { addSharing } from './sharing.ts';
import { addVirtualTags } from './virtualTags.ts';

/**
 * A centre holds its teams and the centres below it. One without teams, such as unit-commerce,
 * adds no entry of its own to unitsOfTeams, though the centres below it still do.
 */
type Centre = { id: string; name: string; desc?: string; teams?: string[]; below?: Centre[] };

/**
 * Ids from this tree are repeated as plain text in the subscriptions and mounts below, so a
 * changed id has to be changed there too.
 */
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

/**
 * The logistics team is named here and in group. The two don't clash, since the map from team to
 * centre is built for one organisation at a time.
 */
const operations: Centre[] = [
  { id: 'unit-robotics', name: 'Robotics', desc: 'Arms and sorters in the Rotterdam warehouse', teams: ['logistics'] },
  { id: 'unit-research', name: 'Research', teams: ['research'] },
];

/**
 * Without an owner an organisation belongs to the workspace; with one, it is added just when there
 * is a team password.
 */
type Organisation = { id: string; name: string; owner?: string; centres: Centre[]; accounts: DividedAccount[] };

const byDimension = (accountId: string): DividedAccount => ({ accountId, mode: 'dim' });

/**
 * An account may stand in several organisations: acc-aws-shop is divided under rules-org-larkfield
 * and again under rules-org-platforms. Its three subscription shares add up to the whole: 0.6 +
 * 0.25 + 0.15 = 1.
 */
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

export async function addOrganisation(
  queries: Queries,
  today: string,
  teamPassword: string | undefined,
): Promise<void> {
  // An undefined or empty password leaves out org-operations, so two of the three organisations
  // remain.
  const known = organisations.filter(({ owner }) => teamPassword || !owner);
  // The centres come before the mounts, because the first mount ties a centre of org-larkfield to
  // one of org-platforms. Neither organisation has an owner, so both are there with or without a
  // password.
  for (const organisation of known) await addCentres(queries, organisation);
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
  // Tags come before the division, which names the virtual tag 业务线 as the key for acc-ali-china.
  await addVirtualTags(queries);
  if (teamPassword) await addSharing(queries, teamPassword);
  // Each organisation is divided under its own ruleset, whose id addCentres builds the same way.
  // Without a password, accounts with an rbacAccessId drop out as well: org-larkfield is then
  // divided without acc-azure-robotics.
  for (const { id, centres, accounts } of known) {
    await divideCosts(
      { database: queries, today },
      {
        rulesetId: `rules-${id}`,
        units: unitsOfTeams(centres),
        accounts: accounts.filter(({ rbacAccessId }) => teamPassword || !rbacAccessId),
      },
    );
  }
  await addSpecialMonths({ database: queries, today }, 'rules-org-larkfield');
}

/**
 * Domain, ruleset and units all get the same owner, which falls back to the workspace.
 */
async function addCentres(queries: Queries, { id, name, owner = workspace, centres }: Organisation): Promise<void> {
  await addRecord(queries, 'domain', { name, desc: '' }, { id, owner });
  await addRecord(queries, 'ruleset', { domainId: id, name: 'By team' }, { id: `rules-${id}`, owner });
  // Goes depth first and waits for each write, so a parent is stored before its children:
  // unit-commerce, unit-web, unit-checkout, unit-fraud, then unit-content and unit-mobile.
  const add = async (list: Centre[], parentId: string): Promise<void> => {
    for (const { id: unitId, name: unitName, desc = '', below = [] } of list) {
      await addRecord(queries, 'unit', { domainId: id, parentId, name: unitName, desc }, { id: unitId, owner });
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
