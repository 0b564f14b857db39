/*
 * Tells that a page was not found and offers two ways out: one step back in the history, or the
 * home path given by the caller.
 */
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { Button } from '#page/components/Button.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';

/**
 * The caller chooses homeTo, so the same panel serves places with different homes.
 */
export function NotFoundState({ homeTo }: { homeTo: string }) {
  const { t } = useTranslation('common');
  const navigate = useNavigate();
  return (
    <StatePanel
      kind="not-found"
      variant="page"
      action={
        <>
          <Button variant="outline" size="sm" onClick={() => void navigate(-1)}>
            {t('global.goBack')}
          </Button>
          <Button size="sm" onClick={() => void navigate(homeTo)}>
            {t('global.backToHome')}
          </Button>
        </>
      }
    />
  );
}
