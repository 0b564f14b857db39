import { cn } from '#page/components/classNames.ts';

/** A cost centre's path; where it leads to is what counts. */
export function UnitName({ name, className }: { name: string; className?: string }) {
  const cut = name.lastIndexOf('/') + 1;
  return (
    <span title={name} className={cn('min-w-0 truncate', className)}>
      {cut > 0 && <span className="text-muted-foreground">{name.slice(0, cut)}</span>}
      {name.slice(cut)}
    </span>
  );
}

export function UnitDot({ color }: { color: string }) {
  return <span aria-hidden className="size-[7px] shrink-0 rounded-full" style={{ background: color }} />;
}
