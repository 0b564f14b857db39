// Where the sample company hears of its costs, and what it is sent on which days.
import type { Queries } from '../database.ts';
import { addRecord, type ChannelRecord, findRecord, type ReportRecord, workspace } from '../records.ts';
import { sampleAccounts } from './accounts.ts';

/**
 * Builds notification channels and scheduled reports from small templates and stores them as
 * records. Each entry starts as a copy of a blank or default object and overrides what differs, so
 * the tables below hold little more than the differences. Reports name their channel by its id,
 * and their scope is completed to a full payload only when they are stored. This object is the
 * blank mail setup that channels without a mailbox share.
 */
const mail = {
  useSystemSmpt: true,
  smtpHost: '',
  smtpPort: 0,
  smtpUsername: '',
  smtpPassword: '',
  from: '',
  to: '',
  cc: [],
  bcc: [],
};

/**
 * Entries spread this result first and set their own language or flags after it; the other way
 * round, the defaults would win.
 */
const robot = (type: string, name: string, url: string): ChannelRecord => ({
  type,
  name,
  url,
  desc: '',
  secret: '',
  language: 'en',
  enabled: true,
  notify: false,
  emailProps: mail,
});
const mailbox = (name: string, to: string): ChannelRecord => ({
  ...robot('Email', name, ''),
  emailProps: { ...mail, to },
});

/**
 * The keys become record ids. Reports, budget rules and alert subscriptions refer to them as plain
 * text, so a renamed key has to change there too.
 */
const channels: Record<string, ChannelRecord> = {
  'channel-costs': {
    ...robot('Slack', 'Cloud costs', 'https://hooks.chat.larkfield.example/cloud-costs'),
    notify: true,
  },
  'channel-china': { ...robot('DingTalk', '云成本', 'https://robot.chat.larkfield.example/costs/yun'), language: 'zh' },
  'channel-shop-cn': {
    ...robot('WeChatWork', '电商财务', 'https://robot.chat.larkfield.example/send?key=1d7720e59c4e'),
    language: 'zh',
  },
  'channel-platform': {
    ...robot('LarkSuite', 'Platform on call', 'https://open.chat.larkfield.example/hook/5e2c71fa'),
    notify: true,
  },
  'channel-finance': mailbox('Finance', 'finance@larkfield.example'),
  'channel-audit': { ...mailbox('Auditors', 'cloud-costs@auditors.example'), enabled: false },
};

/**
 * Fills the account of reports that cover several accounts or a domain, and is the base for the
 * entries of real ones.
 */
const nobody = {
  accountId: '',
  groupBy: '',
  enabled: false,
  accountType: '',
  accountName: '',
  groupByList: [],
};
/**
 * The default grouping applies only when the argument is left out: the resource report passes an
 * empty string, and it stays empty.
 */
const account = (accountId: string, groupBy = 'service', accountName = '') => ({
  ...nobody,
  accountId,
  groupBy,
  accountName,
  enabled: true,
});
/**
 * Accounts with an owner are left out. The list is built once, when the module loads.
 */
const ownAccounts = sampleAccounts.filter(({ owner }) => !owner).map(({ id }) => account(id));
const nowhere = { domainId: '', ruleset: '', unitId: '', domainName: '', unitName: '' };
/**
 * With its unit left blank this scope names the whole domain; the checkout report overrides just
 * the unit.
 */
const larkfield = { ...nowhere, domainId: 'org-larkfield', ruleset: 'rules-org-larkfield' };

type Scope = Partial<ReportRecord['payload']>;
/**
 * The spec is a cron expression of five fields: '30 8 * * 1' means half past eight on Mondays, and
 * '0 9 1,16 1-11 *' means nine o'clock on the 1st and 16th from January to November.
 */
type Report = [id: string, channelId: string, type: string, name: string, spec: string, scope: Scope];

const reports: Report[] = [
  ['nf-4b7e21', 'channel-costs', 'pBill', 'Finance daily digest', '0 9 * * *', { accounts: ownAccounts }],
  ['nf-90c3d8', 'channel-costs', 'aBill', 'Web shop by service', '30 8 * * 1', { account: account('acc-aws-shop') }],
  ['nf-1f52aa', 'channel-china', 'aBill', '云原野 月报', '0 10 3 * *', { account: account('acc-ali-china') }],
  ['nf-c80e17', 'channel-finance', 'uBill', 'Cost centres for the board', '0 7 1 * *', { domain: larkfield }],
  [
    'nf-63d9f4',
    'channel-platform',
    'uBill',
    'Checkout to its team',
    '0 16 * * 5',
    { domain: { ...larkfield, unitId: 'unit-checkout' } },
  ],
  [
    'nf-a2b06c',
    'channel-costs',
    'aBillRbac',
    'Research, twice a month',
    '0 9 1,16 1-11 *',
    { account: account('acc-aws-research'), rbacAccessId: 'ra-research' },
  ],
  [
    'nf-7715be',
    'channel-platform',
    'resource',
    'Resource sync report',
    '30 6 * * *',
    { accounts: ['acc-aws-shop', 'acc-ali-china', 'acc-aws-staging'].map(id => account(id, '')), toCurrency: '' },
  ],
  ['nf-0e94d2', 'channel-finance', 'aBill', 'ERP migration', '0 9 * * 1', { account: account('acc-azure-office') }],
  // The account was closed; nobody thought of its report.
  [
    'nf-58ac03',
    'channel-costs',
    'aBill',
    'Pop-up stores',
    '0 9 * * *',
    { account: account('acc-gcp-popup', 'service', 'Larkfield Pop-up') },
  ],
];

/**
 * Grants have to be stored before this runs, because a report that depends on one is looked up
 * against them.
 */
export async function addChannels(queries: Queries): Promise<void> {
  // One after the other: records keep the order in which they were made.
  for (const [id, channel] of Object.entries(channels)) await addRecord(queries, 'channel', channel, { id });
  for (const [id, channelId, type, name, spec, scope] of reports) {
    // A report without a grant id skips the lookup and is always added; one whose grant isn't
    // found is left out.
    if (scope.rbacAccessId && !(await findRecord(queries, 'grant', scope.rbacAccessId))) continue;
    // The scope comes last so that its values win, even empty ones: the resource report's blank
    // currency replaces 'USD'. The merge is shallow, so a given account or domain replaces the
    // blank one as a whole.
    const payload = { accounts: [], account: nobody, domain: nowhere, rbacAccessId: '', toCurrency: 'USD', ...scope };
    // The one report that is switched off is picked by its id, so changing that id in the table
    // would switch it on.
    const enabled = id !== 'nf-0e94d2';
    const report = { channelId, userId: workspace, type, name, spec, language: '', enabled, payload };
    await addRecord(queries, 'report', report, { id });
  }
}
