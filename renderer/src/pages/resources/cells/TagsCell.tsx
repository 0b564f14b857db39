/*
 * Keeps a tag cell to one line: the first tag as a chip, and a counter whose tooltip lists the
 * full set. Three tags show as the first one and "+2".
 */
import type { List } from '#common/billRecords.ts';
import type { InventoryTag } from '#common/inventoryRecords.ts';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { NoFact } from './NoFact.tsx';

/**
 * Shared by the tag and the counter so that both have the same height and shape.
 */
const chip = 'inline-flex h-[18px] items-center rounded-[5px] bg-foreground/6 px-1.5 text-[11px]';

/** The first tag; all of them unfold from the number of the others. */
export function TagsCell({ tags }: { tags: List<InventoryTag> | undefined }) {
  const [first, ...others] = tags ?? [];
  // Covers a missing list and an empty one alike.
  if (!first) return <NoFact />;
  // The tooltip gets the first tag again, since its chip may be truncated.
  return (
    <span className="flex items-center gap-1">
      <span className={chip} title={`${first.key}:${first.value}`}>
        <span className="max-w-[160px] truncate">
          <span className="text-muted-foreground">{first.key}</span>
          <span className="text-muted-foreground/50">{':'}</span>
          {first.value}
        </span>
      </span>
      {others.length > 0 && (
        <WithTooltip delay={100} tip={<TagList tags={[first, ...others]} />}>
          <button type="button" className={`${chip} cursor-default text-muted-foreground`}>
            {`+${others.length}`}
          </button>
        </WithTooltip>
      )}
    </span>
  );
}

/**
 * Rows are keyed by tag key, so a resource's keys must be distinct. A long list scrolls inside the
 * tooltip.
 */
function TagList({ tags }: { tags: readonly InventoryTag[] }) {
  return (
    <dl className="max-h-60 overflow-y-auto py-0.5">
      {tags.map(({ key, value }) => (
        <div key={key} className="py-0.5">
          <dt className="text-[11px] leading-3.5 text-muted-foreground [font-variant-caps:small-caps]">{key}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
