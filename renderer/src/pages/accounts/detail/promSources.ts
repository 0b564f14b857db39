import type { ProvAccount } from '#common/accountRecords.ts';

/** A cluster's usage data at an address that was entered by hand. */
export interface PromSource {
  endpoint: string;
  token?: string;
}

/** An empty token leaves the stored one. */
export interface TypedSource {
  endpoint: string;
  token: string;
}

type Extension = ProvAccount['ext'];

/** On unless somebody has switched it off; older accounts hold the answer as a text. */
export const isK8sOn = (ext: Extension) => String(ext?.['enableK8s']).toLowerCase() !== 'false';

/** By cluster. One without an entry is found automatically. */
export const promSources = (ext: Extension) => (ext?.['k8sProm'] ?? {}) as Record<string, PromSource>;

/** A token that isn't typed anew stays. */
export function sourceToSave(typed: TypedSource, stored?: PromSource): PromSource {
  const token = typed.token || stored?.token;
  return { endpoint: typed.endpoint.trim(), ...(token && { token }) };
}
