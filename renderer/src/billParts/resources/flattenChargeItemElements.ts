import type { ChargeItem, ChargeItemElement } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';

/** One price line of a charge item. */
export interface ChargeItemLine extends ChargeItemElement {
  name: string;
  code: string;
}

/** The price lines of the charge items that were invoiced. */
export function flattenChargeItemElements(items: readonly ChargeItem[]): ChargeItemLine[] {
  return items
    .filter(({ bill }) => (bill?.invoice?.curr?.total ?? 0) > EPSILON)
    .flatMap(({ name, code, elements }) => (elements ?? []).map(element => ({ ...element, name, code })));
}
