/*
 * Draws skeleton lines, each a round mark and a bar, under one label for screen readers.
 */
import { useTranslation } from 'react-i18next';
import { Skeleton } from '../Skeleton.tsx';

/**
 * Six widths allow six lines at most, whatever `rows` says. They are also the React keys, so they
 * must differ.
 */
const WIDTHS = ['58%', '44%', '66%', '50%', '38%', '62%'];

/** Stands where rows of the tree will. */
export function TreeLoading({ rows }: { rows: number }) {
  const { t } = useTranslation('common');
  return (
    <output aria-busy aria-label={t('state.loading')} className="block">
      {WIDTHS.slice(0, rows).map(width => (
        <span key={width} className="flex h-7 items-center gap-2 pl-2">
          <Skeleton className="size-5 rounded-full" />
          <Skeleton style={{ width }} />
        </span>
      ))}
    </output>
  );
}
