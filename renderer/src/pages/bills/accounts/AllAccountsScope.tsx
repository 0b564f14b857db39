import { Cloud } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';

/** Names the scope in a toolbar and opens the others. */
export function AllAccountsScope({ slim = false }: { slim?: boolean }) {
  const { t } = useTranslation('bills');
  return (
    <ScopeSwitcherButton
      slim={slim}
      className="w-full"
      logo={<Cloud aria-hidden className="size-5 text-muted-foreground" />}
      name={t('scope.allAccounts')}
      caption={t('pbill.caption')}
    />
  );
}
