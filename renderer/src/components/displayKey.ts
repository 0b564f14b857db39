import { isVtagGroupBy } from '#common/virtualTags.ts';
import { vtagValueLabel } from '#page/api/virtualTagLabels.ts';

/** A group's key as it is shown: Azure puts the provider's name space in front of the service. */
export function displayKey(groupBy: string, key: string, accountType?: string): string {
  if (isVtagGroupBy(groupBy)) return vtagValueLabel(key);
  return accountType === 'Azure' && groupBy === 'service' ? key.slice(key.indexOf('/') + 1) : key;
}
