/*
 * Downloads one Excel bill across many accounts for a month and a currency. The scope is either
 * the user's explicit choice or one taken from what is offered, and the team is settled in a
 * similar way; both are derived on each render. The result narrows the request, and the download
 * is disabled while the scope isn't offered or no team is found.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BillsService } from '#page/api/BillsService.ts';
import { Field } from '#page/components/Field.tsx';
import { Select } from '#page/components/Select.tsx';
import { useFirst } from '#page/components/useFirst.ts';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';
import { PressedButtons } from '#page/components/charts/panel/PressedButtons.tsx';
import { PeriodAndCurrency } from './PeriodAndCurrency.tsx';
import { SectionCard } from './SectionCard.tsx';

/**
 * The order decides which offered scope comes first: with only shared accounts and teams, 'shared'
 * precedes 'team'.
 */
const SCOPES = ['managed', 'shared', 'team'] as const;
type Scope = (typeof SCOPES)[number];

interface AllAccountsSectionProps {
  defaultMonth: string;
  defaultCurrency: string;
  hasOwn: boolean;
  /** Another user shares accounts. */
  hasShared: boolean;
  /** Those that share accounts. */
  teams: readonly { teamId: string; teamName: string }[];
}

/** Downloads one bill of all own accounts, or of all that others share. */
export function AllAccountsSection({ hasOwn, hasShared, teams, ...defaults }: AllAccountsSectionProps) {
  const { t } = useTranslation('bills');
  // Undefined until the user presses a button, so that a default can still follow from the props.
  const [chosen, setScope] = useState<Scope>();
  const [chosenTeam, setTeamId] = useState('');
  const [month, setMonth] = useState(defaults.defaultMonth);
  const [currency, setCurrency] = useState(defaults.defaultCurrency);
  // Nothing takes the place of what is no longer shared, and a bill of it would be empty.
  const offers = { managed: hasOwn, shared: hasShared, team: teams.length > 0 };
  const first = useFirst(SCOPES.filter(each => offers[each]));
  // The find turns the value into a Scope, and without a match 'managed' stands in. An explicit
  // choice is kept even when its scope is no longer offered.
  const scope = chosen ?? SCOPES.find(each => each === first) ?? 'managed';
  const firstTeam = useFirst(teams.map(each => each.teamId));
  // The id is looked up among the present teams, so a chosen one that has left the list isn't
  // sent, and no other team replaces it.
  const teamId = teams.find(each => each.teamId === (chosenTeam || firstTeam))?.teamId ?? '';
  const { run, ...runner } = useDownloadRunner();
  // Scope 'managed' gives userShareOnly false and no teamShareOnly at all; that key is present
  // only for 'team'.
  const narrowing = {
    userShareOnly: scope === 'shared',
    ...(scope === 'team' && { teamShareOnly: { enabled: true, teamId } }),
  };
  return (
    <SectionCard
      {...runner}
      disabled={!offers[scope] || (scope === 'team' && !teamId)}
      onDownload={() => void run(() => BillsService.downloadAllAccountsBillExcel(month, currency, narrowing))}
    >
      <div className="sm:col-span-2">
        <PressedButtons<Scope>
          value={scope}
          onChange={setScope}
          className="px-3 disabled:opacity-45"
          options={[
            { id: 'managed', content: t('scope.managedByMe'), disabled: !hasOwn },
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
