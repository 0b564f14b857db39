/** What providers call the charges of a subscription. */
const CHARGE_TYPES: Readonly<Record<string, readonly string[]>> = {
  TencentCloud: ['包年包月'],
  HuaweiCloud: ['subscription'],
  Volcengine: ['包年包月'],
  BaiduCloud: ['prepay', 'prepaid'],
  UCloud: ['Month', 'Year'],
};

export const subscriptionTypes = (accountType: string): readonly string[] =>
  (Object.hasOwn(CHARGE_TYPES, accountType) && CHARGE_TYPES[accountType]) || ['Subscription'];
