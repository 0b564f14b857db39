/** Where an Azure account's costs are read. */
export interface AzureScope {
  type: 'subscription' | 'billing_account' | 'automatic';
  id: string;
}

/** As the account's extension settings hold it. Neither entry means that the billing accounts are found by themselves. */
export function buildAzureScope({ type, id }: AzureScope): Record<string, string> {
  return type === 'automatic' ? {} : { [type]: id.trim() };
}

export function readAzureScope(ext: Record<string, unknown> | null | undefined): AzureScope {
  for (const type of ['subscription', 'billing_account'] as const) {
    const id = ext?.[type];
    if (typeof id === 'string' && id) return { type, id };
  }
  return { type: 'automatic', id: '' };
}

export const lacksScopeId = ({ type, id }: AzureScope) => type !== 'automatic' && !id.trim();
