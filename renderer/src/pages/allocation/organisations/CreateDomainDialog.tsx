import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { BillsService } from '#page/api/BillsService.ts';
import { NameFormDialog } from './NameFormDialog.tsx';
import { allocationPath } from './openScope.ts';
import { expandAtFirst } from './useExpanded.ts';

/** Makes an organisation and opens it. */
export function CreateDomainDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation('bills');
  const navigate = useNavigate();
  const create = async (name: string) => {
    const { data } = await BillsService.createDomain({ name, desc: '' });
    // Without an id, the list that is now read anew has it.
    if (!data?.domain?.id) return;
    // Its row may come before its page does.
    expandAtFirst(data.domain.id);
    void navigate(allocationPath(data.domain.id));
  };
  return (
    <NameFormDialog
      open={open}
      onClose={onClose}
      title={t('allocation.createDomain')}
      label={t('allocation.domainName')}
      submitLabel={t('allocation.createDomain')}
      onSubmit={create}
    />
  );
}
