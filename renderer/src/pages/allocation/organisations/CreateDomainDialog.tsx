import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { BillsService } from '#page/api/BillsService.ts';
import { idsOf, useMakeOnce } from '#page/components/useMakeOnce.ts';
import { NameFormDialog } from './NameFormDialog.tsx';
import { allocationPath } from './openScope.ts';
import { expandAtFirst } from './useExpanded.ts';

/** Makes an organisation and opens it. */
export function CreateDomainDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation('bills');
  const navigate = useNavigate();
  const makeOnce = useMakeOnce({
    findAlike: async (name: string) => idsOf(await BillsService.listDomains(), domain => domain.name === name),
    make: async name => (await BillsService.createDomain({ name, desc: '' })).data?.domain?.id,
    remove: BillsService.deleteDomain,
  });
  const create = async (name: string) => {
    const id = await makeOnce(name);
    // Without an id, the list that is now read anew has it.
    if (!id) return;
    // Its row may come before its page does.
    expandAtFirst(id);
    void navigate(allocationPath(id));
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
