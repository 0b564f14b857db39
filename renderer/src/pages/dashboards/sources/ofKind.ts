import type { PanelDataKind, PanelDataSource } from '../panelDataSource.ts';

/** How bills of several accounts can be divided. */
export const BREAKDOWNS = {
  pBills: ['total', 'account', 'provider', 'service', 'region'],
  dBills: ['total', 'unit', 'account', 'service'],
};

/** Of bills of several accounts only. */
const ACROSS_ACCOUNTS = ['total', 'account', 'provider', 'unit'];

const isOffered = (type: PanelDataKind, groupBy: string) => {
  if (type === 'pBills' || type === 'dBills') return BREAKDOWNS[type].includes(groupBy);
  return type !== 'vIzoze' || !ACROSS_ACCOUNTS.includes(groupBy);
};

/** Another kind of data takes over what it understands, and begins with the total where it lacks the breakdown. */
export function ofKind(source: PanelDataSource, type: PanelDataKind): PanelDataSource {
  const { groupBy, filterDimensions } = source;
  const next = { ...source, type, groupBy: groupBy && isOffered(type, groupBy) ? groupBy : undefined };
  const service = filterDimensions.find(({ key, values }) => key === 'service' && values.length > 0);
  if (type === 'vIzoze' || type === 'pBills' || type === 'dBills' || !service) return next;
  // These kinds show one service: beside another one as a filter nothing would be left.
  return {
    ...next,
    serviceName: service.values[0],
    chargeItemName: service.values[0] === source.serviceName ? source.chargeItemName : '',
    filterDimensions: filterDimensions.filter(filter => filter !== service),
  };
}
