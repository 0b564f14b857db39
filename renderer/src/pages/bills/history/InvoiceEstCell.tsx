import type { ABill } from '#common/billRecords.ts';
import { RBillInvoiceEstCell } from '../resources/RBillInvoiceEstCell.tsx';

/** What was invoiced in one period of a history. */
export function InvoiceEstCell({ abill, currency }: { abill: ABill; currency: string }) {
  return <RBillInvoiceEstCell row={abill} currency={currency} />;
}
