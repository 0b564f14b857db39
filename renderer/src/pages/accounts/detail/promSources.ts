import type { ProvAccount } from '#common/accountRecords.ts';
import { addressOwner } from '#common/secretOwner.ts';

/** A cluster's usage data at an address that was entered by hand. */
export interface PromSource {
  endpoint: string;
  token?: string;
}

export interface TypedSource {
  endpoint: string;
  /** Undefined leaves the stored one, "" takes it out. */
  token: string | undefined;
}

type Extension = ProvAccount['ext'];

/** On unless somebody has switched it off; older accounts hold the answer as a text. */
export const isK8sOn = (ext: Extension) => String(ext?.['enableK8s']).toLowerCase() !== 'false';

/** By cluster. One without an entry is found automatically. */
export const promSources = (ext: Extension) => (ext?.['k8sProm'] ?? {}) as Record<string, PromSource>;

/** A token that isn't typed anew stays, but only for the server that it was typed for. */
export function sourceToSave(typed: TypedSource, stored?: PromSource): PromSource {
  const isSameServer = addressOwner(typed.endpoint) === addressOwner(stored?.endpoint);
  const token = typed.token?.trim() ?? (isSameServer ? stored?.token : undefined);
  return { endpoint: typed.endpoint.trim(), ...(token && { token }) };
}
