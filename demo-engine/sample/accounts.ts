// The cloud accounts of the sample company, an outdoor retailer with shops in Europe and China, and what runs in them.
// Some of it is a story that the bills tell: a web shop that grows, a load test that nobody switched off, a log loop
// that was noticed after four days, and a savings plan that ended and wasn't renewed.
import type { AccountExtension, ProvAccount } from '#common/accountRecords.ts';

/** Resources of one service that belong together. Days count back from the day on which the data is made. */
export type Fleet = {
  /**
   * The name under which the provider bills it, so servers are "Amazon EC2" in one account and
   * "ECS" in another. The reseller's account uses the same names as the AWS accounts.
   */
  service: string;
  /**
   * Goes together with the placeholder in the name: 38 with "shop-web-{n}" means 38 numbered
   * servers. Fleets whose name has no placeholder have a count of 1, since more would give several
   * resources the same name.
   */
  count: number;
  /** "{n}" is the resource's number. */
  name: string;
  /**
   * Set only where a fleet differs from its account's region. In this data that is "global", for
   * content delivery, domains and some firewalls.
   */
  region?: string;
  /** Tags of the resources; without an app they have none. */
  app?: string;
  /**
   * Counts only along with an app, since a fleet without an app has no tags at all. Most fleets
   * get the three from one of the shared tag sets below.
   */
  team?: string;
  /**
   * The data uses "production", "staging" and "test". The staging set below changes this tag alone
   * and leaves app and team as they were.
   */
  env?: string;
  /**
   * Fleets of ordinary size leave it out. The values here run from 0.3 for the staging buckets to
   * 95 for the log loop, which is meant to stand out on the bill.
   */
  size?: number;
  /** The instance type of servers, in place of the service's own. */
  spec?: string;
  /** Yearly growth of the amounts; 0.25 is a quarter more. */
  growth?: number;
  /**
   * The first day, counted backwards, so it is the larger number when until is given too. Zero is
   * a real value, the day on which the data is made, and a plain truth test would mistake it for a
   * missing one.
   */
  since?: number;
  /**
   * The last day, itself included: since 8 and until 5 cover the days 8, 7, 6 and 5, the four days
   * of the log loop. If the data is made on the 20th, these are the 12th to the 15th. Left out,
   * the fleet is still running.
   */
  until?: number;
  /**
   * A share and not a percentage: 0.97 leaves 3 cents of each dollar of the list price, which is
   * how the web servers look while the savings plan covers them.
   */
  discount?: number;
  /** Share of the invoice that coupons pay. */
  coupon?: number;
  /** Charged once a month on this day in place of daily, or just once. */
  monthly?: number;
  /**
   * The day comes from since, and every such entry here also names its amount. With since 14 and
   * amount -95, a single credit of 95 dollars falls 14 days back.
   */
  once?: boolean;
  /** The list price of one charge in dollars, in place of the service's own. */
  amount?: number;
  /**
   * Left out for ordinary usage. The data uses "SubscriptionOrder", "Refund", "Adjustment" and
   * "WipeZero", and the entries of the last three kinds all have negative amounts.
   */
  orderType?: string;
  /** Counts as a subscription though it isn't an order, like its refund. */
  subscription?: boolean;
  /**
   * "commitment" marks the web shop's savings plans and the office's reservations, "cost_group"
   * charges with no single resource behind them, such as support or rounding. No fleet here spells
   * out "resource".
   */
  objectKind?: 'resource' | 'commitment' | 'cost_group';
};

/**
 * Plain data about one account and what runs in it. All times are relative, either days back or
 * days of the month, so the same description fits whatever day the data is made on.
 */
export type SampleAccount = {
  /**
   * Written out by hand and not generated, so that other code can refer to an account by it.
   * run.ts compares account ids with a constant to leave one account out of the daily sync, so an
   * id shouldn't be changed without a search for its uses.
   */
  id: string;
  /**
   * Need not be unique, as two accounts here share a name. Anything that has to find one
   * particular account must go by id.
   */
  name: string;
  /**
   * Names who sends the bill, which isn't always who runs the service: the reseller's account has
   * a type of its own though its fleets are Amazon services. Invoices entered by hand have
   * "CustomCloud".
   */
  type: string;
  desc: string;
  /**
   * Either "global" or "china" in this data. The accounts in China all have CNY as their currency,
   * the global ones USD or EUR. The data centre whose invoices are entered by hand has no
   * location.
   */
  location?: string;
  /**
   * The currency of the account, not of the numbers below: a fleet's amount is in dollars
   * everywhere. The 62 of a server in the CNY account therefore means 62 dollars and not 62 yuan.
   */
  currency: string;
  /** Belongs to this colleague, who shares it. */
  owner?: string;
  /**
   * Required, while a fleet's own region is optional, so each fleet has at least this one to go
   * by. Accounts whose services belong to no place write "global".
   */
  region: string;
  /**
   * Several accounts have none, so readers must allow for a missing list.
   */
  subAccounts?: string[];
  /** Days until the provider posts a charge. */
  lag?: number;
  /** Days for which the provider sent nothing. */
  missing?: number[];
  /**
   * A share like the one of a fleet, but for the account as a whole: 0.06 is six per cent. The web
   * servers under the savings plan set 0.97 beside it.
   */
  discount?: number;
  /**
   * What only some providers need, such as an export, a billing account or price periods. Which
   * fields are filled in depends on the account's type.
   */
  ext?: AccountExtension;
  /**
   * The names differ by provider: an accessKey here, a tenantId with an appId there, a project
   * with its dataset elsewhere. As the type is a loose record of strings, the compiler won't
   * notice a misspelled or forgotten name.
   */
  credentials?: Record<string, string>;
  /**
   * Only what departs from an ordinary account, hence Partial. The finance databases turn off
   * hasResourceBill, and the live shows turn off isFilterSupported as well.
   */
  settings?: Partial<ProvAccount>;
  /**
   * Several fleets may speak of the same resource, and that is how its story is told: one for its
   * daily costs, another for a few dear days, a third for the refund. Names must therefore match
   * exactly, as "eks/log-forwarder" does in both of its entries.
   */
  fleets: Fleet[];
};

/** Stands for every secret of the sample accounts; nobody ever learns more of them than that they are there. */
export const sampleSecret = 'x';

/**
 * Puts together a new object on each call, so the tag sets passed as rest can be shared by many
 * fleets without being changed. The rest is spread last and would win over the first three
 * arguments if it contained a service, count or name.
 */
const fleet = (service: string, count: number, name: string, rest: Partial<Fleet> = {}): Fleet => ({
  service,
  count,
  name,
  ...rest,
});

/** Resources that have names of their own. */
const each = (service: string, names: string[], rest: Partial<Fleet> = {}): Fleet[] =>
  names.map(name => fleet(service, 1, name, rest));

/**
 * This and the sets below are either passed whole as the rest of a fleet or spread into a larger
 * one. They are shared across providers, so a change here alters the tags in several accounts at
 * once, and with them every sum by app, team or env.
 */
const storefront = { app: 'storefront', team: 'web-shop', env: 'production' };
/**
 * Has a team of its own, so the orders, sessions and carts of the shop are counted under payments
 * and not under web-shop.
 */
const checkout = { app: 'checkout', team: 'payments', env: 'production' };
/**
 * Shares its team with storefront: a sum by team adds the two together, and a sum by app keeps
 * them apart.
 */
const search = { app: 'search', team: 'web-shop', env: 'production' };
/**
 * The team is the same as that of analytics, so "data" has costs from both apps, in the shop's
 * account as well as in the data platform's.
 */
const recommendations = { app: 'recommendations', team: 'data', env: 'production' };
/**
 * The tag says "mobile-api", not the name of this constant. Whoever looks for these costs in a
 * report has to use the text in the object.
 */
const mobile = { app: 'mobile-api', team: 'mobile', env: 'production' };
/**
 * Sometimes spread after other fields, as in { monthly: 1, growth: 0, ...platform }. The order
 * makes no difference there, because the set holds nothing but the three tags.
 */
const platform = { app: 'platform', team: 'platform', env: 'production' };
const analytics = { app: 'analytics', team: 'data', env: 'production' };
/**
 * Used in the European shop, in China, for the robots and for the data centre, so the costs of the
 * logistics team are spread over four accounts and three currencies.
 */
const warehouse = { app: 'warehouse', team: 'logistics', env: 'production' };
/**
 * Here too the constant and the tag differ: the app is "erp", and the costs belong to finance.
 */
const office = { app: 'erp', team: 'finance', env: 'production' };
/**
 * Holds the env alone and must be spread after a tag set: { ...storefront, ...staging } ends up
 * with "staging", while the other way round "production" would win. On its own it would give no
 * tags, as there is no app.
 */
const staging = { env: 'staging' };
/**
 * Only marks the charge as an order. How often it comes is up to monthly or once beside it. It
 * isn't the boolean field of the same name in Fleet, which is for refunds and adjustments whose
 * orderType says something else.
 */
const subscription = { orderType: 'SubscriptionOrder' };

/**
 * Days back to the last day of the plan. The discounted servers run until 44 and the same servers
 * at full price since 43, so no day is missing or counted twice. The plan's own monthly fee ends
 * with the same number, so moving the end takes a change in this place only.
 */
const savingsPlanEnded = 44;

/**
 * The savings plan and the log loop are both told here by pairs of fleets with the same names. The
 * loop costs money from day 8 to day 5, and a refund of 620 dollars follows on day 2. Fixed fees
 * have a growth of 0, so that they stay level while the shop's traffic grows around them.
 */
const webShop: SampleAccount = {
  id: 'acc-aws-shop',
  name: 'Larkfield Shop',
  type: 'AWS',
  desc: 'Everything behind the European web shop',
  location: 'global',
  currency: 'USD',
  region: 'eu-central-1',
  subAccounts: ['shop-production', 'shop-shared-services', 'shop-edge'],
  discount: 0.06,
  credentials: { accessKey: 'AKIA4LARKFIELDSHOP01' },
  ext: { exportArn: 'arn:aws:bcm-data-exports:us-east-1:402288417305:export/larkfield-cur2-7d1c' },
  fleets: [
    // Covered by the savings plan until it ended; since then the same servers cost the full price.
    fleet('Amazon EC2', 38, 'shop-web-{n}', { ...storefront, discount: 0.97, until: savingsPlanEnded }),
    fleet('Amazon EC2', 38, 'shop-web-{n}', { ...storefront, since: savingsPlanEnded - 1 }),
    fleet('Savings Plans', 1, 'web-servers', {
      ...subscription,
      objectKind: 'commitment',
      monthly: 1,
      amount: 2900,
      until: savingsPlanEnded,
      growth: 0,
    }),
    fleet('Savings Plans', 1, 'shared-compute', {
      ...subscription,
      objectKind: 'commitment',
      monthly: 1,
      amount: 1180,
      growth: 0,
    }),
    fleet('Amazon EC2', 10, 'checkout-{n}', { ...checkout, spec: 'c6i.xlarge', growth: 0.35 }),
    fleet('Amazon EC2', 8, 'search-{n}', { ...search, spec: 'r6i.xlarge' }),
    fleet('Amazon EC2', 8, 'mobile-api-{n}', { ...mobile, growth: 0.6, since: 300 }),
    fleet('Amazon EBS', 44, 'shop-data-{n}', storefront),
    fleet('Amazon EBS', 20, 'restored-{n}', { size: 0.8 }),
    fleet('Amazon RDS', 4, 'orders-{n}', { ...checkout, size: 1.4 }),
    fleet('Amazon RDS', 3, 'catalogue-{n}', storefront),
    fleet('Amazon RDS', 1, 'identity', platform),
    fleet('Amazon S3', 9, 'larkfield-media-{n}', { ...storefront, growth: 0.5 }),
    fleet('Amazon S3', 5, 'larkfield-exports-{n}', analytics),
    fleet('Amazon S3', 4, 'larkfield-archive-{n}', { size: 2 }),
    fleet('Amazon CloudFront', 1, 'www.larkfield.example', {
      ...storefront,
      region: 'global',
      growth: 0.45,
      size: 2.1,
    }),
    fleet('Amazon CloudFront', 1, 'images.larkfield.example', {
      ...storefront,
      region: 'global',
      growth: 0.45,
      size: 1.6,
    }),
    fleet('Amazon CloudFront', 1, 'api.larkfield.example', { ...mobile, region: 'global', growth: 0.45, size: 0.9 }),
    fleet('Amazon EKS', 3, 'shop-{n}', platform),
    fleet('Amazon ElastiCache', 6, 'sessions-{n}', checkout),
    fleet('Amazon OpenSearch', 3, 'products-{n}', { ...search, size: 1.3 }),
    fleet('Amazon DynamoDB', 9, 'carts-{n}', { ...checkout, growth: 0.4 }),
    fleet('Amazon DynamoDB', 5, 'likes-{n}', { ...recommendations, growth: 0.4 }),
    fleet('AWS Lambda', 20, 'order-events-{n}', checkout),
    fleet('AWS Lambda', 10, 'image-resize-{n}', storefront),
    fleet('Amazon VPC', 3, 'nat-zone-{n}', platform),
    // A service logged its own log deliveries. It took four days until somebody asked about the bill.
    fleet('Amazon VPC', 1, 'nat-zone-1', { ...platform, size: 34, since: 8, until: 5, growth: 0 }),
    fleet('Amazon CloudWatch', 1, 'eks/log-forwarder', { ...platform, size: 95, since: 8, until: 5, growth: 0 }),
    fleet('Elastic Load Balancing', 6, 'shop-{n}', { ...storefront, growth: 0.4 }),
    fleet('Amazon CloudWatch', 16, 'eks/shop-{n}', platform),
    fleet('Amazon SQS', 8, 'orders-{n}', checkout),
    fleet('Amazon SNS', 4, 'delivery-texts-{n}', { ...warehouse, size: 0.6 }),
    fleet('Amazon Kinesis', 3, 'clicks-{n}', analytics),
    fleet('Amazon MSK', 3, 'events-{n}', platform),
    fleet('AWS WAF', 2, 'shop-{n}', { ...platform, region: 'global' }),
    fleet('Amazon ECR', 12, 'services-{n}', platform),
    fleet('AWS Backup', 3, 'nightly-{n}', platform),
    fleet('AWS Glue', 6, 'catalogue-sync-{n}', { ...analytics, size: 0.8 }),
    fleet('AWS Secrets Manager', 140, 'shop/service-{n}', { monthly: 1, growth: 0 }),
    fleet('AWS KMS', 62, 'shop-{n}', { monthly: 1, growth: 0, ...platform }),
    fleet('Amazon Route 53', 24, 'larkfield-{n}.example', { monthly: 1, region: 'global', growth: 0 }),
    fleet('Amazon Registrar', 9, 'larkfield-{n}.example', {
      ...subscription,
      monthly: 14,
      region: 'global',
      growth: 0,
    }),
    fleet('AWS Support', 1, 'Business Support', {
      ...subscription,
      monthly: 1,
      amount: 1650,
      objectKind: 'cost_group',
    }),
    fleet('Amazon CloudWatch', 1, 'eks/log-forwarder', {
      ...platform,
      once: true,
      since: 2,
      amount: -620,
      orderType: 'Refund',
    }),
  ],
};

/**
 * Two load tests run here. The forgotten one has no until and no tags, so it goes on costing money
 * that no team answers for. The other lasts two days, with 12 nodes on day 9 and 8 on day 8. The
 * provider sent nothing for day 16, and none of the single charges falls on that day.
 */
const shopStaging: SampleAccount = {
  id: 'acc-aws-staging',
  name: 'Larkfield Shop staging',
  type: 'AWS',
  desc: 'Test environments of the web shop',
  location: 'global',
  currency: 'USD',
  region: 'eu-west-1',
  subAccounts: ['shop-staging', 'shop-sandbox'],
  discount: 0.06,
  credentials: { accessKey: 'AKIA4LARKFIELDSTAG02' },
  fleets: [
    fleet('Amazon EC2', 8, 'staging-web-{n}', { ...storefront, ...staging, spec: 'm6i.large', size: 0.5 }),
    fleet('Amazon RDS', 2, 'staging-{n}', { ...checkout, ...staging, size: 0.5 }),
    fleet('Amazon S3', 3, 'larkfield-staging-{n}', { ...storefront, ...staging, size: 0.3 }),
    fleet('Amazon ElastiCache', 1, 'staging', { ...checkout, ...staging }),
    fleet('Elastic Load Balancing', 2, 'staging-{n}', { ...storefront, ...staging, size: 0.4 }),
    // The load test before last autumn's sale: still running, and nobody's.
    fleet('Amazon EKS', 1, 'loadtest-2', { since: 153, growth: 0 }),
    fleet('Amazon EC2', 14, 'loadtest-2-node-{n}', { spec: 'm6i.2xlarge', since: 153, growth: 0, size: 2 }),
    fleet('Amazon EBS', 14, 'loadtest-2-{n}', { since: 153, growth: 0, size: 2 }),
    fleet('Amazon OpenSearch', 1, 'staging', { ...search, ...staging, until: 45 }),
    fleet('Amazon SQS', 2, 'staging-{n}', { ...checkout, ...staging }),
    // One day of everything that can be said of a day: a refund, an order, a test of two days, small and late charges.
    fleet('Amazon EC2', 1, 'staging-web-1', {
      ...storefront,
      ...staging,
      spec: 'm6i.large',
      once: true,
      since: 14,
      amount: -95,
      orderType: 'Refund',
    }),
    fleet('Savings Plans', 1, 'staging', { ...subscription, once: true, since: 11, amount: 480 }),
    fleet('Amazon EC2', 12, 'loadtest-3-node-{n}', { spec: 'm6i.2xlarge', since: 9, until: 9, growth: 0, size: 2 }),
    fleet('Amazon EC2', 8, 'loadtest-3-node-{n}', { spec: 'm6i.2xlarge', since: 8, until: 8, growth: 0, size: 2 }),
    fleet('Amazon SQS', 1, 'staging-1', { ...checkout, ...staging, once: true, since: 5, amount: 6 }),
    fleet('Amazon S3', 1, 'larkfield-staging-1', { ...storefront, ...staging, once: true, since: 4, amount: 27 }),
    fleet('Amazon EC2', 1, 'staging-web-2', {
      ...storefront,
      ...staging,
      spec: 'm6i.large',
      once: true,
      since: 0,
      amount: 88,
    }),
  ],
  missing: [16],
};

/**
 * Subscriptions and usage stand side by side here: 27 servers are paid on the 5th of each month,
 * with 4 more since day 26, while the burst servers are charged daily. The refund and the
 * adjustment need subscription: true, because their orderType no longer shows what they belong to.
 * The CDN hosts have names of their own, so each() makes five fleets of one.
 */
const chinaShop: SampleAccount = {
  id: 'acc-ali-china',
  name: '云原野电商',
  type: 'AlibabaCloud',
  desc: 'Web shop and warehouses in China',
  location: 'china',
  currency: 'CNY',
  region: 'cn-shanghai',
  subAccounts: ['larkfield-cn', 'larkfield-cn-logistics'],
  discount: 0.22,
  credentials: { accessKey: 'LTAI5tLarkfieldChina' },
  ext: {
    enableK8s: true,
    k8sProm: { cb81f20c4a: { endpoint: 'http://prometheus.warehouse.larkfield.example:9090', token: 'demo-token' } },
  },
  fleets: [
    fleet('ECS', 27, 'shop-cn-{n}', { ...storefront, ...subscription, monthly: 5, amount: 62, growth: 0 }),
    fleet('ECS', 4, 'shop-cn-autumn-{n}', {
      ...storefront,
      ...subscription,
      monthly: 5,
      amount: 62,
      growth: 0,
      since: 26,
    }),
    fleet('ECS', 34, 'shop-cn-burst-{n}', { ...storefront, spec: 'ecs.g7.large', size: 0.5, growth: 0.5 }),
    fleet('ECS', 18, 'wms-{n}', { ...warehouse, spec: 'ecs.c7.xlarge', size: 0.7 }),
    fleet('RDS', 6, 'orders-cn-{n}', checkout),
    fleet('RDS', 4, 'wms-{n}', { ...warehouse, ...subscription, monthly: 12, amount: 180, growth: 0 }),
    fleet('OSS', 12, 'larkfield-cn-{n}', { ...storefront, coupon: 0.12, growth: 0.4 }),
    ...each(
      'CDN',
      ['www', 'images', 'video', 'app', 'static'].map(host => `${host}.larkfield-cn.example`),
      { ...storefront, region: 'global', growth: 0.4 },
    ),
    fleet('SLB', 6, 'shop-{n}', storefront),
    fleet('Redis', 6, 'cart-{n}', checkout),
    fleet('ACK', 3, 'shop-{n}', platform),
    fleet('SLS', 6, 'shop-logs-{n}', platform),
    fleet('EIP', 14, 'warehouse-link-{n}', { growth: 0 }),
    fleet('MNS', 6, 'orders-{n}', warehouse),
    fleet('SMS', 2, 'delivery-notices-{n}', { ...storefront, size: 0.8 }),
    fleet('WAF', 1, 'shop', platform),
    fleet('Domains', 6, 'larkfield-{n}.example', { ...subscription, monthly: 20, region: 'global', growth: 0 }),
    fleet('RDS', 1, 'wms-1', {
      ...warehouse,
      once: true,
      since: 16,
      amount: -210,
      orderType: 'Refund',
      subscription: true,
    }),
    fleet('ECS', 1, 'shop-cn-3', {
      ...storefront,
      once: true,
      since: 38,
      amount: -46,
      orderType: 'Adjustment',
      subscription: true,
    }),
    fleet('OSS', 1, 'rounding', {
      monthly: 1,
      amount: -0.06,
      orderType: 'WipeZero',
      growth: 0,
      objectKind: 'cost_group',
    }),
  ],
};

/**
 * The reservations have the same service as the servers but are charged on the 9th of the month as
 * commitments, so a sum by service contains both. The names of the storage accounts have no hyphen
 * before the number, as Azure allows only lower-case letters and digits in them. The bandwidth has
 * no tags.
 */
const officeIt: SampleAccount = {
  id: 'acc-azure-office',
  name: 'Larkfield Office IT',
  type: 'Azure',
  desc: 'ERP, finance and everything for the offices',
  location: 'global',
  currency: 'EUR',
  region: 'westeurope',
  subAccounts: ['Corporate IT', 'Finance systems'],
  discount: 0.09,
  ext: { billing_account: '71840233' },
  credentials: { tenantId: '5b0c7a52-98d7-4c35-9d5e-0e8f0f7a1c22', appId: '0d2f4a91-6f0e-47a2-8e27-5d6f1f6b9a10' },
  fleets: [
    fleet('Microsoft.Compute/virtualMachines', 26, 'erp-{n}', office),
    fleet('Microsoft.Compute/virtualMachines', 6, 'terminal-{n}', {
      app: 'workplace',
      team: 'support',
      env: 'production',
      growth: 0.1,
    }),
    fleet('Microsoft.Compute/disks', 26, 'erp-{n}', office),
    ...each(
      'Microsoft.Sql/servers',
      ['ledger', 'invoices', 'payroll', 'purchasing', 'fixed-assets', 'travel', 'archive'],
      office,
    ),
    fleet('Microsoft.Storage/storageAccounts', 10, 'documents{n}', { ...office, growth: 0.3 }),
    fleet('Microsoft.Network/applicationGateways', 2, 'erp-{n}', office),
    fleet('Microsoft.Network/bandwidth', 3, 'office-{n}', {}),
    fleet('Microsoft.KeyVault/vaults', 5, 'erp-{n}', office),
    fleet('Microsoft.OperationalInsights/workspaces', 3, 'office-{n}', platform),
    fleet('Microsoft.Web/serverFarms', 6, 'intranet-{n}', { app: 'workplace', team: 'support', env: 'production' }),
    fleet('Microsoft.Compute/virtualMachines', 3, 'reservation-{n}', {
      ...office,
      ...subscription,
      monthly: 9,
      amount: 310,
      objectKind: 'commitment',
      growth: 0,
    }),
  ],
};

/**
 * BigQuery is split in two so that sales and web visits, at size 1.9, stand out from the seven
 * smaller sets at 0.8. All nine grow by 0.7, which makes 170 dollars a year later out of 100. The
 * two Vertex AI fleets start only 210 and 180 days back, so earlier months lack them altogether.
 */
const dataPlatform: SampleAccount = {
  id: 'acc-gcp-data',
  name: 'Data platform',
  type: 'GCP',
  desc: 'Reports, forecasts and recommendations',
  location: 'global',
  currency: 'USD',
  region: 'europe-west4',
  subAccounts: ['larkfield-analytics', 'larkfield-ml'],
  discount: 0.04,
  credentials: {
    serviceAccount: 'billing@larkfield-analytics.iam.gserviceaccount.com',
    projectId: 'larkfield-analytics',
    dataProjectId: 'larkfield-billing',
    datasetName: 'billing_data',
    tableName: 'gcp_billing_export_resource_v1_01A2B3_C4D5E6_F70819',
  },
  fleets: [
    fleet('Compute Engine', 14, 'airflow-{n}', { ...analytics, size: 0.6 }),
    ...each('BigQuery', ['sales', 'web-visits'], { ...analytics, growth: 0.7, size: 1.9 }),
    ...each('BigQuery', ['stock', 'customers', 'prices', 'returns', 'campaigns', 'suppliers', 'weather'], {
      ...analytics,
      growth: 0.7,
      size: 0.8,
    }),
    fleet('Cloud Storage', 8, 'larkfield-lake-{n}', { ...analytics, growth: 0.6 }),
    fleet('Dataflow', 7, 'clicks-{n}', { ...analytics, size: 0.8 }),
    fleet('Pub/Sub', 5, 'events-{n}', analytics),
    fleet('Vertex AI', 4, 'recommendations-{n}', { ...recommendations, since: 210, growth: 0.9 }),
    fleet('Cloud Logging', 3, 'platform-{n}', {}),
    fleet('Vertex AI Models', 2, 'review-summaries-{n}', { ...recommendations, since: 180, growth: 0.9 }),
  ],
};

/**
 * Is about growth and not about size: 100 dollars become 115 within a year. It is spread beside a
 * tag set, with which it shares no field, so the order doesn't matter.
 */
const small = { growth: 0.15 };

/** The company's own accounts, then those that colleagues share. */
export const sampleAccounts: SampleAccount[] = [
  webShop,
  chinaShop,
  officeIt,
  dataPlatform,
  shopStaging,
  {
    id: 'acc-tencent-mini',
    name: 'Larkfield Mini Program',
    type: 'TencentCloud',
    desc: 'The shop inside the chat app',
    location: 'china',
    currency: 'CNY',
    region: 'ap-guangzhou',
    discount: 0.15,
    credentials: { accessKey: 'AKIDLarkfieldMini' },
    fleets: [
      fleet('Cloud Servers', 16, 'mini-{n}', { ...mobile, ...small }),
      fleet('Object Storage', 5, 'mini-media-{n}', { ...mobile, growth: 0.5 }),
      fleet('Managed Databases', 4, 'mini-{n}', mobile),
      fleet('Content Delivery', 4, 'mini-{n}', { ...mobile, growth: 0.6 }),
      fleet('Load Balancers', 2, 'mini-{n}', mobile),
      fleet('Cloud Servers', 6, 'mini-base-{n}', { ...mobile, ...subscription, monthly: 18, amount: 54, growth: 0 }),
    ],
  },
  {
    // The second account of this name: reports name both, and only the provider tells them apart.
    id: 'acc-huawei-data',
    name: 'Data platform',
    type: 'HuaweiCloud',
    desc: 'Reports for the Chinese market',
    location: 'china',
    currency: 'CNY',
    region: 'cn-north-4',
    discount: 0.18,
    lag: 2,
    credentials: { accessKey: 'HPUALARKFIELDDATA' },
    fleets: [
      fleet('Cloud Servers', 12, 'report-{n}', { ...analytics, ...small }),
      fleet('Object Storage', 5, 'lake-cn-{n}', { ...analytics, growth: 0.4 }),
      fleet('Managed Databases', 5, 'report-{n}', analytics),
      fleet('Monitoring', 2, 'report-{n}', {}),
      fleet('Cloud Servers', 4, 'report-base-{n}', {
        ...analytics,
        ...subscription,
        monthly: 22,
        amount: 61,
        growth: 0,
      }),
    ],
  },
  {
    id: 'acc-cloudflare-edge',
    name: 'Larkfield Edge',
    type: 'Cloudflare',
    desc: 'Delivery and protection of all public sites',
    location: 'global',
    currency: 'USD',
    region: 'global',
    ext: {
      billingMode: 'official',
      cloudflareAccountId: '8f14e45fceea167a5a36dedd4bea2543',
      authMode: 'api-token',
      price: [
        { start: '2000-01-01', end: '2025-12-01', cdnPriceUSD: 0.045, cdnBaseUsageGB: 20_000, cdnBaseAmount: 900 },
        { start: '2026-01-01', end: '2099-01-01', cdnPriceUSD: 0.04, cdnBaseUsageGB: 30_000, cdnBaseAmount: 1100 },
      ],
    },
    fleets: [
      fleet('Workers', 6, 'edge-{n}', { ...storefront, growth: 0.5 }),
      fleet('R2 Storage', 3, 'images-{n}', storefront),
      fleet('CDN', 5, 'larkfield-{n}.example', { ...storefront, growth: 0.4 }),
      fleet('Load Balancing', 2, 'shop-{n}', platform),
      fleet('Zone Plans', 5, 'larkfield-{n}.example', { ...subscription, monthly: 7, growth: 0, ...platform }),
    ],
  },
  {
    id: 'acc-openai-assist',
    name: 'Larkfield Assistants',
    type: 'OpenAI',
    desc: 'Shopping assistant, product texts and support answers',
    location: 'global',
    currency: 'USD',
    region: 'global',
    fleets: [
      fleet('Responses API', 1, 'shopping-assistant', { ...storefront, size: 2.2, growth: 2.5, since: 240 }),
      fleet('Responses API', 1, 'support-answers', {
        app: 'support-desk',
        team: 'support',
        env: 'production',
        growth: 1.5,
      }),
      fleet('Embeddings', 1, 'product-search', { ...search, growth: 1 }),
      fleet('Model evaluations', 1, 'model-lab', { app: 'support-desk', team: 'support', env: 'test', size: 0.6 }),
      fleet('Images', 1, 'campaigns', { app: 'marketing', team: 'marketing', env: 'production', size: 0.7 }),
    ],
  },
  {
    id: 'acc-ecv-asia',
    name: 'Larkfield Asia (reseller)',
    type: 'ECloudValley',
    desc: 'Shop in Singapore, billed by a reseller',
    location: 'global',
    currency: 'USD',
    region: 'ap-southeast-1',
    lag: 1,
    discount: 0.11,
    ext: { fromReseller: true },
    credentials: { awsAccountId: '730144962805' },
    fleets: [
      fleet('Amazon EC2', 14, 'asia-web-{n}', storefront),
      fleet('Amazon RDS', 2, 'asia-{n}', checkout),
      fleet('Amazon S3', 4, 'larkfield-asia-{n}', storefront),
      fleet('Amazon CloudFront', 1, 'asia.larkfield.example', { ...storefront, region: 'global' }),
      fleet('Elastic Load Balancing', 2, 'asia-{n}', storefront),
    ],
  },
  {
    id: 'acc-oracle-finance',
    name: 'Finance databases',
    type: 'OracleCloud',
    desc: 'General ledger; the provider reports no single resources',
    location: 'global',
    currency: 'EUR',
    region: 'eu-frankfurt-1',
    settings: { hasResourceBill: false },
    credentials: {
      user: 'ocid1.user.oc1..aaaaaaaalarkfieldbilling',
      tenancy: 'ocid1.tenancy.oc1..aaaaaaaalarkfieldgroup',
      fingerprint: '4e:19:b7:02:8c:d5:61:fa:3b:90:77:ce:24:a8:5d:13',
      region: 'eu-frankfurt-1',
    },
    fleets: [
      fleet('Managed Databases', 8, 'ledger-{n}', { ...office, size: 1.6 }),
      fleet('Object Storage', 4, 'ledger-{n}', office),
      fleet('Cloud Servers', 4, 'ledger-{n}', office),
    ],
  },
  {
    id: 'acc-agora-live',
    name: 'Live shopping',
    type: 'Agora',
    desc: 'Video shows; its bills know no filters',
    location: 'global',
    currency: 'USD',
    region: 'global',
    settings: { isFilterSupported: false, hasResourceBill: false },
    credentials: { key: '8c1f0a6be2d94b7f9a35' },
    fleets: [
      fleet('Content Delivery', 3, 'live-{n}', { ...storefront, growth: 1, size: 1.3 }),
      fleet('Cloud Servers', 2, 'mixer-{n}', storefront),
    ],
  },
  {
    id: 'acc-baishan-films',
    name: 'Larkfield 视频',
    type: 'BaishanCloud',
    desc: 'Product films for visitors in China',
    location: 'china',
    currency: 'CNY',
    region: 'global',
    ext: {
      cdnPriceCNY: [
        { start: '2000-01-01', end: '2025-12-01', price: 0.14 },
        { start: '2026-01-01', end: '2099-01-01', price: 0.12 },
      ],
    },
    fleets: [fleet('Content Delivery', 3, 'films-{n}.larkfield-cn.example', { ...storefront, size: 0.5 })],
  },
  {
    id: 'acc-linode-status',
    name: 'Status pages',
    type: 'Linode',
    desc: 'Kept apart from everything that it reports on',
    location: 'global',
    currency: 'USD',
    region: 'nl-ams',
    fleets: [
      fleet('Cloud Servers', 6, 'status-{n}', { ...platform, monthly: 1, growth: 0 }),
      fleet('Object Storage', 2, 'status-{n}', { ...platform, monthly: 1 }),
    ],
  },
  {
    id: 'acc-manual-colo',
    name: 'Rotterdam data centre',
    type: 'CustomCloud',
    desc: 'Invoices entered by hand',
    currency: 'EUR',
    region: 'rotterdam',
    settings: { hasResourceBill: false, isFilterSupported: false },
    fleets: [
      fleet('Co-location', 2, 'a{n}', { ...warehouse, monthly: 1, growth: 0.04 }),
      fleet('Connectivity', 1, 'ams-rtm', { ...platform, monthly: 1, growth: 0 }),
      fleet('Software licences', 1, 'design', {
        app: 'marketing',
        team: 'marketing',
        env: 'production',
        monthly: 1,
        growth: 0,
      }),
    ],
  },
  {
    id: 'acc-aws-field',
    name: 'Field tests',
    type: 'AWS',
    desc: 'Weather stations and trackers that travel with test gear',
    location: 'global',
    currency: 'USD',
    owner: 'u-tomas',
    region: 'eu-north-1',
    subAccounts: ['field-tests'],
    fleets: [
      fleet('Amazon EC2', 3, 'tracker-{n}', { app: 'trackers', team: 'research', env: 'production' }),
      fleet('Amazon S3', 2, 'larkfield-field-{n}', { app: 'trackers', team: 'research', env: 'production' }),
      fleet('Amazon SNS', 1, 'storm-warnings', { app: 'trackers', team: 'research', env: 'production' }),
    ],
  },
  {
    id: 'acc-aws-research',
    name: 'Materials research',
    type: 'AWS',
    desc: 'Simulations of fabrics and tents',
    location: 'global',
    currency: 'USD',
    owner: 'u-ines',
    region: 'eu-west-1',
    subAccounts: ['research'],
    fleets: [
      fleet('Amazon EC2', 16, 'simulation-{n}', {
        app: 'simulation',
        team: 'research',
        env: 'production',
        size: 1.5,
        growth: 0.2,
      }),
      fleet('Amazon S3', 4, 'larkfield-research-{n}', { app: 'simulation', team: 'research', env: 'production' }),
      fleet('Amazon EBS', 10, 'simulation-{n}', {}),
    ],
  },
  {
    id: 'acc-azure-robotics',
    name: 'Warehouse robotics',
    type: 'Azure',
    desc: 'Control of the sorting robots',
    location: 'global',
    currency: 'EUR',
    owner: 'u-ines',
    region: 'northeurope',
    fleets: [
      fleet('Microsoft.Compute/virtualMachines', 9, 'sorter-{n}', warehouse),
      fleet('Microsoft.Sql/servers', 2, 'sorter-{n}', warehouse),
      fleet('Microsoft.Storage/storageAccounts', 4, 'telemetry{n}', { ...warehouse, growth: 0.5 }),
    ],
  },
];
