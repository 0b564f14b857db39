import { useTranslation } from 'react-i18next';
import { errorKind } from '#page/api/errorKind.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';

interface PanelFailureProps {
  text: string;
  cause: unknown;
  onRetry: () => unknown;
}

/** Stands in the place of a panel's chart that can't be read; the other panels go on. */
export function PanelFailure({ text, cause, onRetry }: PanelFailureProps) {
  const { t } = useTranslation('common');
  // What the panel is about was deleted, or is no longer shared: to ask again is no use.
  const states = { error: { title: text, onRetry }, 'not-found': { title: t('state.gone') }, forbidden: {} };
  return (
    <div className="flex h-full flex-col overflow-y-auto px-2">
      <QueryErrorState
        variant="inline"
        description=""
        error={cause}
        {...states[errorKind(cause)]}
        className="m-auto flex-col flex-nowrap"
      />
    </div>
  );
}
