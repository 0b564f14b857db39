import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { Field } from '#page/components/Field.tsx';
import { Select } from '#page/components/Select.tsx';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';
import { PressedButtons } from '#page/components/charts/panel/PressedButtons.tsx';
import { PeriodAndCurrency } from './PeriodAndCurrency.tsx';
import { SectionCard } from './SectionCard.tsx';

type Scope = 'managed' | 'shared' | 'team';

interface AllAccountsSectionProps {
  defaultMonth: string;
  defaultCurrency: string;
  /** Another user shares accounts. */
  hasShared: boolean;
  /** Those that share accounts. */
  teams: readonly { teamId: string; teamName: string }[];
}

/** Downloads one bill of all own accounts, or of all that others share. */
export function AllAccountsSection({ hasShared, teams, ...defaults }: AllAccountsSectionProps) {
  const { t } = useTranslation('bills');
  const [scope, setScope] = useState<Scope>('managed');
  const [chosenTeam, setTeamId] = useState('');
  const [month, setMonth] = useState(defaults.defaultMonth);
  const [currency, setCurrency] = useState(defaults.defaultCurrency);
  const teamId = chosenTeam || (teams[0]?.teamId ?? '');
  const { run, ...runner } = useDownloadRunner(t('download.failed'));
  const narrowing = {
    userShareOnly: scope === 'shared',
    ...(scope === 'team' && { teamShareOnly: { enabled: true, teamId } }),
  };
  return (
    <SectionCard
      {...runner}
      disabled={scope === 'team' && !teamId}
      onDownload={() => void run(() => BillsService.downloadAllAccountsBillExcel(month, currency, narrowing))}
    >
      <div className="sm:col-span-2">
        <PressedButtons<Scope>
          value={scope}
          onChange={setScope}
          className="px-3 disabled:opacity-45"
          options={[
            { id: 'managed', content: t('scope.managedByMe') },
            { id: 'shared', content: t('scope.sharedWithMe'), disabled: !hasShared },
            { id: 'team', content: t('scope.myTeam'), disabled: teams.length === 0 },
          ]}
        />
      </div>
      {scope === 'team' && (
        <Field label={t('scope.myTeam')} className="sm:col-span-2">
          {id => (
            <Select
              id={id}
              ariaLabel={t('scope.myTeam')}
              value={teamId}
              onChange={setTeamId}
              options={teams.map(team => ({ value: team.teamId, label: team.teamName || team.teamId }))}
            />
          )}
        </Field>
      )}
      <PeriodAndCurrency
        month={month}
        onMonthChange={setMonth}
        currency={currency}
        onCurrencyChange={setCurrency}
        fallback={defaults.defaultCurrency}
      />
    </SectionCard>
  );
}
