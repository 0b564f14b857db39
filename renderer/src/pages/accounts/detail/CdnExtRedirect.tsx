import { ArrowRight, SlidersHorizontal } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { Button } from '#page/components/Button.tsx';
import { Section } from '../parts/Section.tsx';

/** These accounts' only further settings, the tiered prices of their traffic, are kept with the bills. */
export function CdnExtRedirect() {
  const { t } = useTranslation('account');
  const navigate = useNavigate();
  return (
    <Section title={t('extSection.title')} icon={SlidersHorizontal}>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div className="min-w-0 flex-1 basis-80">
          <div className="font-medium">{t('extSection.cdn.title')}</div>
          <p className="text-muted-foreground">{t('extSection.cdn.desc')}</p>
        </div>
        <Button variant="outline" onClick={() => void navigate('/bills')}>
          {t('extSection.cdn.goManage')}
          <ArrowRight aria-hidden />
        </Button>
      </div>
    </Section>
  );
}
