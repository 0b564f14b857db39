import { Cloud } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { Button } from '#page/components/Button.tsx';
import { Card } from '#page/components/Card.tsx';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { SharedCard } from './SharedCard.tsx';
import { sharedRows } from './sharedRows.ts';

/** What a user without a cloud account of their own begins with: what others share, and the way to a first account. */
export function Welcome() {
  const { t } = useTranslation('home');
  const navigate = useNavigate();
  const shared = useSharedTargets();
  if (shared.loading) return <LoadingState label={t('loading')} />;
  const targets = shared.data?.data;
  const steps = [
    { step: 'step1', to: '/accounts/new', ready: true },
    { step: 'step2', to: '/sync', ready: false },
    { step: 'step3', to: '/bills', ready: Boolean(targets && sharedRows(targets).length > 0) },
  ];
  return (
    <div className="mx-auto flex w-full max-w-4xl flex-col gap-8 px-6 py-16">
      {!targets && shared.cause !== null && <QueryErrorState error={shared.cause} onRetry={shared.refresh} />}
      {targets && <RefreshStatus error={shared.cause} onRetry={shared.refresh} />}
      {targets && <SharedCard targets={targets} />}
      <div className="text-center">
        <h2 className="text-headline font-semibold tracking-[-0.02em]">{t('welcome.title')}</h2>
        <p className="mt-2 text-title text-muted-foreground">{t('welcome.sub')}</p>
      </div>
      <ol className="grid gap-3 @3xl:grid-cols-3">
        {steps.map(({ step, to, ready }, index) => (
          <li key={step}>
            <Card className={cn('h-full gap-3 px-4', !ready && 'opacity-60')}>
              <span
                className={cn(
                  'tnum flex size-7 items-center justify-center rounded-full text-caption font-semibold',
                  ready ? 'bg-brand text-brand-foreground' : 'bg-secondary text-muted-on-shell',
                )}
              >
                {index + 1}
              </span>
              <div className="flex-1">
                <h2 className="text-title font-semibold">{t(`welcome.${step}.title`)}</h2>
                <p className="mt-1 text-muted-foreground">{t(`welcome.${step}.desc`)}</p>
              </div>
              <Button
                variant={step === 'step1' ? 'default' : 'secondary'}
                disabled={!ready}
                onClick={() => void navigate(to)}
                className="self-start"
              >
                {step === 'step1' && <Cloud aria-hidden />}
                {t(`welcome.${step}.action`)}
              </Button>
            </Card>
          </li>
        ))}
      </ol>
    </div>
  );
}
