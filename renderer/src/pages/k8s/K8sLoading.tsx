import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';

/** Grey cards until the clusters are known: three of the overview, or the four above a cluster's charts. */
export function K8sLoading({ cards }: { cards: 3 | 4 }) {
  const { t } = useTranslation('k8s');
  return (
    <output aria-busy aria-label={t('loading')} className="@container block">
      <span className="sr-only">{t('loading')}</span>
      <div
        className={cn(
          'grid gap-3 @min-[620px]:grid-cols-2',
          cards === 3 ? '@min-[1080px]:grid-cols-3' : '@min-[1080px]:grid-cols-4',
        )}
      >
        {Array.from({ length: cards }, (_, card) => (
          <div key={card} className="flex h-54 flex-col rounded-card border border-border bg-card p-4">
            <Skeleton className="w-1/3" />
            <Skeleton className="mt-3 h-6 w-1/2" />
            <Skeleton className="mt-auto" />
            <Skeleton className="mt-3" />
            <Skeleton className="mt-3" />
          </div>
        ))}
      </div>
    </output>
  );
}
