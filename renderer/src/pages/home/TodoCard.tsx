import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { Card } from '#page/components/Card.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { cn } from '#page/components/classNames.ts';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { WaitingRows } from '#page/components/WaitingRows.tsx';
import type { HomeTodo, HomeTodoKind } from './HomeTodo.ts';
import { TodoRow } from './TodoRow.tsx';
import type { TodoList } from './useHomeTodos.ts';

/** More are in the dialog with all of them. */
const SHOWN = 3;

const TINTS: Record<HomeTodoKind, { header: string; badge: string }> = {
  allocation: { header: 'bg-brand/8', badge: 'bg-brand/16 text-brand-ink' },
  sync: { header: 'bg-destructive/8', badge: 'bg-destructive/16 text-destructive-ink' },
};

interface TodoCardProps extends TodoList {
  kind: HomeTodoKind;
  title: string;
  onSeeAll: () => void;
  onOpen: (todo: HomeTodo) => void;
  onAsk: (todo: HomeTodo) => void;
}

export function TodoCard({ kind, title, onSeeAll, ...rows }: TodoCardProps) {
  const { t } = useTranslation('home');
  const { items, loading, error } = rows;
  const tint = TINTS[kind];
  // Syncs that went well need no card.
  if (kind === 'sync' && items.length === 0 && !loading && !error) return null;
  return (
    <Card className="gap-0 overflow-hidden py-0">
      <CardHeading title={title} className={tint.header}>
        {!loading && !error && (
          <span className={cn('tnum rounded-full px-2 text-[11px] leading-[18px] font-medium', tint.badge)}>
            {items.length}
          </span>
        )}
        {!loading && !error && items.length > SHOWN && (
          <Button variant="ghost" size="sm" className="-mr-2.5 ml-auto text-caption" onClick={onSeeAll}>
            {`${t('todo.seeAll', { count: items.length })} →`}
          </Button>
        )}
      </CardHeading>
      <TodoRows {...rows} />
    </Card>
  );
}

type TodoRowsProps = Omit<TodoCardProps, 'kind' | 'title' | 'onSeeAll'>;

function TodoRows({ items, loading, error, retry, onOpen, onAsk }: TodoRowsProps) {
  const { t } = useTranslation('home');
  if (error) return <StatePanel kind="error" variant="inline" error={error} onRetry={retry} className="px-4 py-3" />;
  if (loading) {
    return (
      <div aria-busy>
        <WaitingRows rows={2} className="h-[57px]" />
      </div>
    );
  }
  if (items.length === 0) return <p className="px-4 py-3 text-muted-foreground">{t('todo.none')}</p>;
  return items
    .slice(0, SHOWN)
    .map(todo => <TodoRow key={todo.key} todo={todo} onOpen={() => onOpen(todo)} onAsk={() => onAsk(todo)} />);
}
