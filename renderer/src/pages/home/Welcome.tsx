import { Cloud } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { Button } from '#page/components/Button.tsx';
import { Card } from '#page/components/Card.tsx';
import { cn } from '#page/components/classNames.ts';

const STEPS = [
  { step: 'step1', to: '/accounts/new' },
  { step: 'step2', to: '/sync' },
  { step: 'step3', to: '/bills' },
];

/** What a workspace without a cloud account begins with. */
export function Welcome() {
  const { t } = useTranslation('home');
  const navigate = useNavigate();
  return (
    <div className="mx-auto flex w-full max-w-4xl flex-col gap-8 px-6 py-16">
      <div className="text-center">
        <h2 className="text-headline font-semibold tracking-[-0.02em]">{t('welcome.title')}</h2>
        <p className="mt-2 text-title text-muted-foreground">{t('welcome.sub')}</p>
      </div>
      <ol className="grid gap-3 @3xl:grid-cols-3">
        {STEPS.map(({ step, to }, index) => (
          <li key={step}>
            <Card className={cn('h-full gap-3 px-4', index > 0 && 'opacity-60')}>
              <span
                className={cn(
                  'tnum flex size-7 items-center justify-center rounded-full text-caption font-semibold',
                  index === 0 ? 'bg-brand text-brand-foreground' : 'bg-secondary text-muted-on-shell',
                )}
              >
                {index + 1}
              </span>
              <div className="flex-1">
                <h2 className="text-title font-semibold">{t(`welcome.${step}.title`)}</h2>
                <p className="mt-1 text-muted-foreground">{t(`welcome.${step}.desc`)}</p>
              </div>
              <Button
                variant={index === 0 ? 'default' : 'secondary'}
                disabled={index > 0}
                onClick={() => void navigate(to)}
                className="self-start"
              >
                {index === 0 && <Cloud aria-hidden />}
                {t(`welcome.${step}.action`)}
              </Button>
            </Card>
          </li>
        ))}
      </ol>
    </div>
  );
}
