import { useTranslation } from 'react-i18next';
import { QanMark } from '#page/components/QanMark.tsx';
import { version } from '../../../../package.json';
import { SettingRow } from './SettingRow.tsx';
import { useEngineVersion } from './useEngineVersion.ts';

export function AboutSection() {
  const { t } = useTranslation('settings');
  const engineVersion = useEngineVersion();
  return (
    <>
      <div className="flex items-center gap-4 rounded-card border border-border p-4">
        <QanMark className="size-12" />
        <div className="min-w-0 flex-1">
          <div className="text-base leading-6 font-semibold">{t('common:app.name')}</div>
          <div className="text-muted-foreground">{t('common:app.tagline')}</div>
        </div>
        <span className="tnum text-muted-foreground select-text">{t('common:version', { version })}</span>
      </div>
      <div className="mt-2">
        <SettingRow label={t('about.engineVersion')}>
          <span className="tnum text-muted-foreground select-text">{engineVersion}</span>
        </SettingRow>
      </div>
    </>
  );
}
