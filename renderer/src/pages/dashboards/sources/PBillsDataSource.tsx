import { BreakdownSelect } from './BreakdownSelect.tsx';

const GROUP_BY_OPTIONS = ['total', 'account', 'provider', 'service', 'region'];

/** The bill across all accounts. */
export function PBillsDataSource() {
  return <BreakdownSelect options={GROUP_BY_OPTIONS} />;
}
