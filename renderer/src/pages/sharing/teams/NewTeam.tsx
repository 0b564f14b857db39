/*
 * Shows the form that creates a team and hands the new team's id to onCreated. Both texts are kept
 * as typed and trimmed only when they are sent. A success empties them; a refusal leaves them, so
 * that the user can correct the name and try again.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SharingService } from '#page/api/SharingService.ts';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';

export function NewTeam({ onCreated }: { onCreated: (rbacTeamId: string) => void }) {
  const { t } = useTranslation('sharing');
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const { change, saving } = useSharingChange();
  // Blanks alone are no name, and a second creation can not start while one is running.
  const canCreate = name.trim() !== '' && !saving;
  const create = async () => {
    // change gives back only whether the write succeeded, so the id leaves the callback through
    // this variable.
    let id: string | undefined;
    const created = await change(t('teamCreated'), async () => {
      const { data } = await SharingService.createRbacTeam(name.trim(), description.trim());
      id = data?.rbacTeam?.rbacTeamId;
    });
    if (!created) return;
    setName('');
    setDescription('');
    // An answer without an id still counts as a success: the form is emptied, but no team is
    // opened.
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
