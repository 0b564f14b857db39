/** Follow from what the customer uses. */
export const USAGE_CREDITS: readonly string[] = [
  'DISCOUNT',
  'FREE_TIER',
  'SUSTAINED_USAGE_DISCOUNT',
  'COMMITTED_USAGE_DISCOUNT',
  'COMMITTED_USAGE_DISCOUNT_DOLLAR_BASE',
  'FEE_UTILIZATION_OFFSET',
];

/** Granted to the reseller for the account as a whole. */
export const ACCOUNT_CREDITS: readonly string[] = ['PROMOTION', 'RESELLER_MARGIN', 'SUBSCRIPTION_BENEFIT'];

/** What passes through to the customer until somebody chooses. */
export const DEFAULT_CREDIT_TYPES = USAGE_CREDITS;
