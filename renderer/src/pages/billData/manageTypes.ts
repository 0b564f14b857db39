/** One way to correct or steer an account's bills. */
export interface ManageType {
  id: string;
  /** Message key of its name, namespace "bills". */
  labelKey: string;
}

const named = (id: string, labelKey: string): ManageType => ({ id, labelKey });

const edit = named('edit', 'management.edit');
const corrections: readonly ManageType[] = [
  named('override', 'management.override'),
  named('discount', 'management.discount'),
  named('lock', 'management.lock'),
  named('clear', 'management.clear'),
];
const reseller = named('reseller', 'reseller.tab');
const cron = named('cron', 'management.cron');
const api = named('api', 'management.api');
const upload = named('upload', 'management.upload');
const cdnPricing = named('cdnPricing', 'management.cdn.tab');

/** What accounts of a provider offer, in order. */
export function manageTypesFor(accountType: string): ManageType[] {
  switch (accountType) {
    // All of its bills are entered by hand.
    case 'CustomCloud':
      return [edit];
    // Its bills come as files.
    case 'ECloudValley':
      return [...corrections, upload];
    case 'GCP':
      return [...corrections, reseller, cron];
    case 'AlibabaCloud':
      return [...corrections, cron, api];
    case 'BaishanCloud':
      return [...corrections, cron, cdnPricing];
    case 'Cloudflare':
      return [...corrections, cron, named('cdnPricing', 'cloudflare.source')];
    default:
      return [...corrections, cron];
  }
}

export const defaultManageType = (accountType: string) => (accountType === 'CustomCloud' ? 'edit' : 'override');
