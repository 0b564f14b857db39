import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SharingService } from '#page/api/SharingService.ts';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { useMakeOnce } from '#page/components/useMakeOnce.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';

export function NewTeam({ onCreated }: { onCreated: (rbacTeamId: string) => void }) {
  const { t } = useTranslation('sharing');
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const { change, saving } = useSharingChange();
  const canCreate = name.trim() !== '' && !saving;
  const makeOnce = useMakeOnce({
    async findAlike({ teamName }: { teamName: string; teamDesc: string }) {
      const teams = (await SharingService.listRbacTeams()).data?.rbacTeamSummaries ?? [];
      return teams.filter(team => team.teamName === teamName).map(({ rbacTeamId }) => rbacTeamId);
    },
    make: async ({ teamName, teamDesc }) =>
      (await SharingService.createRbacTeam(teamName, teamDesc)).data?.rbacTeam?.rbacTeamId,
    remove: SharingService.deleteRbacTeam,
    isAnother: (next, before) => next.teamName !== before.teamName,
  });
  const create = async () => {
    let id: string | undefined;
    const created = await change(t('teamCreated'), async () => {
      id = await makeOnce({ teamName: name.trim(), teamDesc: description.trim() });
    });
    if (!created) return;
    setName('');
    setDescription('');
    if (id) onCreated(id);
  };
  return (
    <form
      className="flex flex-wrap items-end gap-3 rounded-card border border-border bg-card p-4"
      onSubmit={event => {
        event.preventDefault();
        if (canCreate) void create();
      }}
    >
      <Field label={t('teamName')} className="w-72 grow @min-[860px]:grow-0">
        {id => <Input id={id} value={name} readOnly={saving} onChange={event => setName(event.target.value)} />}
      </Field>
      <Field label={t('teamDesc')} className="min-w-60 flex-1">
        {id => (
          <Input id={id} value={description} readOnly={saving} onChange={event => setDescription(event.target.value)} />
        )}
      </Field>
      <WorkButton type="submit" Icon={Plus} working={saving} disabled={!canCreate}>
        {t('teamCreate')}
      </WorkButton>
    </form>
  );
}
