import type { ChargeItem, ChargeItemElement } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';

/** One price line of a charge item. */
export interface ChargeItemLine extends ChargeItemElement {
  name: string;
  code: string;
}

/** Refunds are invoiced, too. */
export const isInvoiced = ({ bill }: ChargeItem): boolean => Math.abs(bill?.invoice?.curr?.total ?? 0) > EPSILON;

/** The price lines of the charge items that were invoiced. */
export function flattenChargeItemElements(items: readonly ChargeItem[]): ChargeItemLine[] {
  return items
    .filter(isInvoiced)
    .flatMap(({ name, code, elements }) => (elements ?? []).map(element => ({ ...element, name, code })));
}
