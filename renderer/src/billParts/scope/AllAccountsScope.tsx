/*
 * The counterpart of AccountScope for all accounts together: the same button, with translated
 * texts and a cloud icon in place of an account's own name and logo.
 */
import { Cloud } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';

/** Names all accounts in a toolbar and opens the other scopes. */
export function AllAccountsScope({ slim = false }: { slim?: boolean }) {
  const { t } = useTranslation('bills');
  // The icon is hidden from screen readers, as the name already says it.
  return (
    <ScopeSwitcherButton
      slim={slim}
      className="w-full"
      logo={
        <span aria-hidden className="grid size-7 shrink-0 place-items-center rounded-full bg-brand/14 text-brand">
          <Cloud className="size-4" />
        </span>
      }
      name={t('scope.allAccounts')}
      caption={t('pbill.caption')}
    />
  );
}
