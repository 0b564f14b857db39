import type { Dimension } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { displayKey } from '../displayKey.ts';
import { NoValue } from '../NoValue.tsx';
import { TruncatedId } from './TruncatedId.tsx';

interface GroupDimCellProps {
  dim?: Dimension | null | undefined;
  /** Provider type of the row's account. */
  accountType: string;
}

/** Longer descriptions in one word are identifiers, whose end counts. */
const MAX_PLAIN_DESC = 24;

/** The value of one dimension of a row: a service, a region, a tag's value. */
export function GroupDimCell({ dim, accountType }: GroupDimCellProps) {
  if (!dim) return <NoValue />;
  const key = dim.groupKey?.key ?? '';
  const desc = dim.groupKey?.desc ?? '';
  const shown = displayKey(dim.groupBy, key, accountType);

  if (dim.groupBy.startsWith('tag::')) {
    return (
      <span
        className="inline-block max-w-40 truncate rounded-[4px] border border-border px-1.5 align-middle text-caption"
        title={shown}
      >
        {shown}
      </span>
    );
  }
  return (
    <span className="flex min-w-0 flex-col py-0.5 leading-4">
      <span className="truncate" title={isVtagGroupBy(dim.groupBy) ? shown : key}>
        {shown || '—'}
      </span>
      {desc.length > MAX_PLAIN_DESC && !desc.includes(' ') ? (
        <TruncatedId value={desc} tail={12} mono={false} className="max-w-[26cqw] text-[11px] text-muted-foreground" />
      ) : (
        desc && (
          <span className="truncate text-[11px] text-muted-foreground" title={desc}>
            {desc}
          </span>
        )
      )}
    </span>
  );
}
