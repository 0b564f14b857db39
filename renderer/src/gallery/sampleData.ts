import { PROVIDER_NAMES } from '../config/providers.ts';

/** Data as it comes, and as it should never come. */

export const LONG_NAME =
  'Production workloads of the European logistics subsidiary, billed through the Frankfurt reseller';
export const ENDLESS_WORD =
  'arn:aws:elasticloadbalancing:eu-central-1:518420937716:loadbalancer/app/shop-eu-checkout/50dc6c495c0c9188';

const providerCodes = Object.keys(PROVIDER_NAMES);
const teams = ['Shop EU', 'Shop APAC', 'Data platform', 'Media pipeline', 'Payments', 'Forecasting', 'Edge network'];

export const accounts = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: String(518_420_937_716 + index * 7919),
    name: index === 3 ? LONG_NAME : `${teams[index % teams.length]}${index < teams.length ? '' : ` ${index}`}`,
    type: providerCodes[index % providerCodes.length]!,
  }));
