import { useTranslation } from 'react-i18next';
import { Progress } from '#page/components/Progress.tsx';

/** Fewer answers are there before anybody could read how many are missing. */
const WORTH_SHOWING = 8;

interface ReadProgressProps {
  loading: boolean;
  done: number;
  total: number;
}

/** How far a long read is. */
export function ReadProgress({ loading, done, total }: ReadProgressProps) {
  const { t } = useTranslation('bills');
  if (!loading || total <= WORTH_SHOWING) return null;
  const text = `${t('loading')} ${done} / ${total}`;
  return (
    <div className="flex items-center gap-3 pb-3 text-caption text-muted-foreground">
      <span className="tnum shrink-0">{text}</span>
      <Progress aria-label={text} className="max-w-60" value={(done / total) * 100} />
    </div>
  );
}
