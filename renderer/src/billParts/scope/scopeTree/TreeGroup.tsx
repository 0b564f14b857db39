/*
 * Puts a title and a count on a button that folds the content below it. The count stays in sight
 * when the content is folded away.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CaretIcon } from '#page/components/tree/TreeCaret.tsx';

interface TreeGroupProps {
  title: string;
  count: number;
  children: ReactNode;
}

/** A list of accounts that folds away. */
export function TreeGroup({ title, count, children }: TreeGroupProps) {
  const { t } = useTranslation('bills');
  // Kept only while the group is mounted. Callers drop the group when a search leaves no account,
  // so it comes back unfolded even if the user had folded it.
  const [expanded, setExpanded] = useState(true);
  return (
    <section>
      <button
        type="button"
        aria-expanded={expanded}
        title={t('scope.toggleAccountList')}
        className="flex h-7 w-full items-center rounded-control pr-2 text-left text-muted-on-shell focus-visible:-outline-offset-2 hover:text-foreground"
        onClick={() => setExpanded(!expanded)}
      >
        <span className="grid w-6 shrink-0 place-items-center">
          <CaretIcon expanded={expanded} />
        </span>
        <span className="min-w-0 flex-1 truncate">{title}</span>
        <span className="tnum text-caption">{count}</span>
      </button>
      {expanded && children}
    </section>
  );
}
