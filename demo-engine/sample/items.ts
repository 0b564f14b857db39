import { addDays } from '../days.ts';
import type { Fleet, SampleAccount } from './accounts.ts';
import { randomFrom } from './random.ts';
import { ratesPerDollar } from './rates.ts';
import { regions, servicesOf, type Service } from './services.ts';

/** One thing that an account is charged for: a charge line of a resource, with the course of its amounts. */
export type BilledItem = {
  service_code: string;
  service_name: string;
  region_code: string;
  region_name: string;
  resource_id: string;
  resource_name: string;
  resource_type_code: string;
  resource_type_name: string;
  mrn: string;
  object_kind: string;
  charge_code: string;
  charge_name: string;
  unit: string;
  order_type: string;
  subscription: boolean;
  sub_account: string;
  project: string;
  tags: Record<string, string>;
  /** The line by which a resource is counted. */
  leads: boolean;
  cadence: 'day' | 'month' | 'once';
  bill_day: number;
  first_day: string;
  last_day: string;
  /** Decides how the amounts stray. */
  seed: number;
  /** One charge on the day the data was made, at list price, in cents of the account's currency. */
  cents: number;
  quantity: number;
  growth: number;
  noise: number;
  discount: number;
  coupon: number;
};

const endless = '2999-12-31';

/** Only one provider has codes for its bill types; the others write what they mean. */
const plainTypes: Record<string, string> = { PayAsYouGoBill: 'Usage', SubscriptionOrder: 'Subscriptions' };

/** Everything that an account is charged for, always the same for the same account and day. */
export function billedItems(account: SampleAccount, from: string, today: string): BilledItem[] {
  const services = new Map(servicesOf(account.type).map(service => [service.code, service]));
  const leading = new Map<string, string>();
  return account.fleets.flatMap(fleet => {
    const service = services.get(fleet.service);
    if (!service) throw new Error(`${account.type} has no service ${fleet.service}`);
    return Array.from({ length: fleet.count }, (_, index) =>
      resourceItems(account, fleet, service, index, { from, today, leading }),
    ).flat();
  });
}

type Context = { from: string; today: string; leading: Map<string, string> };

function resourceItems(
  account: SampleAccount,
  fleet: Fleet,
  service: Service,
  index: number,
  { from, today, leading }: Context,
): BilledItem[] {
  const name = fleet.name.replace('{n}', String(index + 1));
  const region = fleet.region ?? account.region;
  const resourceId = idOf(service.idPrefix, name, `${account.id}/${service.code}/${name}`);
  const mrn = `mrn:${account.id}:${service.resourceTypeCode}:${resourceId}`;
  // The resource's own, so that it stays the same where another fleet continues it.
  const random = randomFrom(mrn);
  const size = (fleet.size ?? 1) * (0.6 + random() * 0.8);
  const subAccounts = account.subAccounts ?? [account.name];
  const subAccount = subAccounts[Math.floor(random() * random() * subAccounts.length)]!;
  // A twelfth of what should be tagged isn't, as everywhere.
  const tagged = fleet.app !== undefined && random() > 0.08;
  // Fleets grow: most of their resources are there from the start, the others come one by one.
  const joined =
    fleet.since === undefined && !fleet.monthly && random() > 0.75 ? Math.floor(random() * 330) : undefined;
  const since = fleet.since ?? joined;
  const firstDay = since === undefined ? from : later(addDays(today, -since), from);
  const lastDay = fleet.until === undefined ? endless : addDays(today, -fleet.until);
  const lines = fleet.amount === undefined ? service.lines : service.lines.slice(0, 1);

  return lines.map((line, position) => {
    // A resource that another fleet continues is counted by that one from then on.
    const leads = position === 0 && (leading.get(mrn) ?? '') < firstDay;
    if (leads) leading.set(mrn, lastDay);
    const quantity = line.perDay * (fleet.monthly && line.perDay > 1 ? 30 : 1);
    const dollars = fleet.amount ?? line.price * quantity * size;
    const orderType = fleet.orderType ?? 'PayAsYouGoBill';
    return {
      service_code: service.code,
      service_name: service.name,
      region_code: region,
      region_name: regions[region] ?? region,
      resource_id: resourceId,
      resource_name: name,
      resource_type_code: service.resourceTypeCode,
      resource_type_name: service.resourceTypeName,
      mrn,
      object_kind: fleet.objectKind ?? 'resource',
      charge_code: ofSpec(line.code, fleet),
      charge_name: ofSpec(line.name, fleet),
      unit: line.unit,
      order_type: account.type === 'AlibabaCloud' ? orderType : (plainTypes[orderType] ?? orderType),
      subscription: fleet.subscription ?? orderType === 'SubscriptionOrder',
      sub_account: subAccount,
      project: fleet.app ?? 'unassigned',
      tags: tagged ? tagsOf(fleet) : {},
      leads,
      cadence: fleet.once ? 'once' : fleet.monthly ? 'month' : 'day',
      bill_day: fleet.monthly ?? 0,
      first_day: firstDay,
      last_day: lastDay,
      seed: Math.floor(randomFrom(`${mrn} ${line.code} ${index}`)() * 2 ** 30),
      cents: dollars * ratesPerDollar[account.currency]! * 100,
      // An agreed price buys one piece for its month, whatever its size.
      quantity: fleet.amount === undefined ? quantity * size : fleet.monthly ? quantity : 1,
      growth: fleet.growth ?? (fleet.amount === undefined ? 0.22 : 0),
      noise: fleet.amount === undefined ? line.noise : 0,
      discount:
        fleet.discount ??
        (orderType === 'PayAsYouGoBill' || orderType === 'SubscriptionOrder' ? (account.discount ?? 0) : 0),
      coupon: fleet.coupon ?? 0,
    };
  });
}

/** A charge line's text with the fleet's own instance type in it. */
const ofSpec = (text: string, { spec }: Fleet) => (spec ? text.replace(/(ecs\.)?[a-z]\d[a-z]*\.\w+/, spec) : text);

function tagsOf(fleet: Fleet): Record<string, string> {
  const { app, team, env } = fleet;
  return Object.fromEntries(Object.entries({ app, team, env }).filter(([, value]) => value)) as Record<string, string>;
}

function idOf(prefix: string, name: string, identity: string): string {
  if (!prefix.endsWith('#')) return prefix + name;
  const random = randomFrom(identity);
  const digits = () =>
    Math.floor(random() * 2 ** 24)
      .toString(16)
      .padStart(6, '0');
  const id = prefix.slice(0, -1) + digits() + digits();
  return prefix === prefix.toUpperCase() ? id.toUpperCase() : id;
}

const later = (one: string, other: string) => (one > other ? one : other);
