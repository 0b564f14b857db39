import type { UsageGroup } from '#common/billRecords.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';

/** Finds charge items by their name, code and dimensions, as the engine does. */
export const searchUsage = searchFilterFn<UsageGroup>(({ chargeItemName, chargeItemCode, dimList }) =>
  [chargeItemName, chargeItemCode, ...(dimList ?? []).flatMap(({ groupKey }) => [groupKey?.key, groupKey?.desc])].join(
    ' ',
  ),
);
