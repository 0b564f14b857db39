import { cn } from './classNames.ts';

interface PathNameProps {
  name: string;
  /** The whole path, where `name` is only its end. */
  title?: string;
  className?: string;
}

/** The path of a cost centre. What lies above it gives way first, since the name itself tells it from others. */
export function PathName({ name, title = name, className }: PathNameProps) {
  const cut = Math.max(0, name.lastIndexOf('/'));
  return (
    <span title={title} className={cn('flex min-w-0', className)}>
      {cut > 0 && (
        // Read from the right it is cut at its beginning, so that the nearest part stays.
        <span dir="rtl" className="truncate text-muted-foreground">
          <bdi dir="ltr">{name.slice(0, cut)}</bdi>
        </span>
      )}
      <span className="max-w-full shrink-0 truncate">
        {cut > 0 && <span className="text-muted-foreground">{'/'}</span>}
        {name.slice(cut && cut + 1)}
      </span>
    </span>
  );
}
