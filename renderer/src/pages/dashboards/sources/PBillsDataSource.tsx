import { BreakdownSelect } from './BreakdownSelect.tsx';
import { BREAKDOWNS } from './ofKind.ts';

/** The bill across all accounts. */
export function PBillsDataSource() {
  return <BreakdownSelect options={BREAKDOWNS.pBills} />;
}
