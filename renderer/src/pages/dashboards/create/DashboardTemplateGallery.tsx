import { useTranslation } from 'react-i18next';
import {
  AccountDashboardPreview,
  AllAccountsPreview,
  BlankPreview,
  DomainPreview,
  PanelSetPreview,
} from './previews.tsx';
import { TemplateCard } from './TemplateCard.tsx';
import { TEMPLATE_STEPS, TEMPLATE_TITLES, type TemplateStep } from './TemplateStep.ts';

const LOOKS = {
  accountOverview: { Preview: AccountDashboardPreview, glow: '--chart-2' },
  chargeItemPanelSet: { Preview: PanelSetPreview, glow: '--chart-4' },
  allAccounts: { Preview: AllAccountsPreview, glow: '--chart-1' },
  domainDashboard: { Preview: DomainPreview, glow: '--chart-3' },
};

/** The ways to start a new dashboard. */
export function DashboardTemplateGallery({ onPick }: { onPick: (choice: TemplateStep | 'blank') => void }) {
  const { t } = useTranslation('bills');
  return (
    <section>
      <h2 className="mb-2.5 text-title font-semibold">{t('dashboard.startNew')}</h2>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(220px,100%),1fr))] gap-3">
        <TemplateCard
          preview={<BlankPreview />}
          glow="--muted-foreground"
          title={t('dashboard.emptyOption')}
          onClick={() => onPick('blank')}
          className="max-sm:hidden"
        />
        {TEMPLATE_STEPS.map(step => {
          const { Preview, glow } = LOOKS[step];
          return (
            <TemplateCard
              key={step}
              preview={<Preview />}
              glow={glow}
              title={t(TEMPLATE_TITLES[step])}
              onClick={() => onPick(step)}
            />
          );
        })}
      </div>
    </section>
  );
}
