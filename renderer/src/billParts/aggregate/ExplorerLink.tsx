import { ArrowRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';

/** Leads from a brief to the charts and tables behind it. */
export function ExplorerLink({ onExplore }: { onExplore: () => void }) {
  const { t } = useTranslation('bills');
  return (
    <button
      type="button"
      className="ml-auto flex w-fit items-center gap-2 px-1 font-medium text-brand hover:underline"
      onClick={onExplore}
    >
      {t('viewTabs.explorer')}
      <ArrowRight aria-hidden className="size-4" />
    </button>
  );
}
