import { AppWindow, CircleQuestionMark, LogOut, type LucideIcon } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CloseBehavior } from '#bridge/app.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { Select, type SelectOption } from '#page/components/Select.tsx';
import { SettingRow } from './SettingRow.tsx';

const CHOICES: { value: CloseBehavior; labelKey: string; Icon: LucideIcon }[] = [
  { value: 'background', labelKey: 'windowClose.background', Icon: AppWindow },
  { value: 'quit', labelKey: 'closeConfirm.quit', Icon: LogOut },
  { value: 'ask', labelKey: 'windowClose.ask', Icon: CircleQuestionMark },
];

/** What closing the window does: the host decides, this row asks it and shows what it has accepted. */
export function CloseBehaviorSetting() {
  const { t } = useTranslation('common');
  const { value, failed, pending, choose } = useCloseBehavior();
  const options: SelectOption<CloseBehavior | ''>[] = CHOICES.map(({ value: choice, labelKey, Icon }) => ({
    value: choice,
    label: (
      <span className="flex items-center gap-2">
        <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        {t(labelKey)}
      </span>
    ),
  }));
  if (value === '') options.unshift({ value: '', label: '—', disabled: true });
  return (
    <>
      <SettingRow label={t('windowClose.setting')} description={t('windowClose.hint')}>
        <Select
          className="w-52"
          ariaLabel={t('windowClose.setting')}
          value={value}
          options={options}
          disabled={pending}
          onChange={choose}
        />
      </SettingRow>
      {failed && <FailureText className="text-caption">{t('windowClose.error')}</FailureText>}
    </>
  );
}

function useCloseBehavior() {
  const [value, setValue] = useState<CloseBehavior | ''>('');
  const [failed, setFailed] = useState(false);
  const [pending, setPending] = useState(false);

  useEffect(() => {
    let current = true;
    // A change that the host tells of is newer than its first answer.
    let told = false;
    window.qan.app.getCloseBehavior().then(
      answer => current && !told && setValue(answer),
      () => current && setFailed(true),
    );
    const stop = window.qan.app.onCloseBehaviorChanged(changed => {
      told = true;
      setValue(changed);
    });
    return () => {
      current = false;
      stop();
    };
  }, []);

  const choose = (chosen: CloseBehavior | '') => {
    if (chosen === '') return;
    setPending(true);
    setFailed(false);
    window.qan.app
      .setCloseBehavior(chosen)
      .then(
        () => setValue(chosen),
        () => setFailed(true),
      )
      .finally(() => setPending(false));
  };
  return { value, failed, pending, choose };
}
