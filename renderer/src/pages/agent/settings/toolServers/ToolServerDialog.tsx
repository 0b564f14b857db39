/*
 * Edits a draft of one tool server in a form and stores it as a config. The draft holds the fields
 * of both kinds at once, so switching between them loses nothing that was typed; `toConfig` then
 * keeps only what belongs to the chosen kind. On submit, the save comes first, then the list of
 * servers is read again, and only then does the dialog close.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { ChoicePills } from '#page/components/ChoicePills.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { useSave } from '#page/components/useSave.ts';
import { useReread } from '#page/api/useReread.ts';
import { HintedField } from '../HintedField.tsx';
import { KVEditor } from './KVEditor.tsx';
import { isComplete, type McpServerDraft, toConfig, withUrl } from './toolServerDraft.ts';
import { TOOL_SERVERS_KEY } from './toolServersKey.ts';

/** Adds or edits a tool server of the user's own. */
export function ToolServerDialog({ initial, onClose }: { initial: McpServerDraft; onClose: () => void }) {
  const { t } = useTranslation('agent');
  // `initial` is only the starting value, but it is still needed later: `withUrl` compares against
  // it to know which header values were stored and for which address.
  const [draft, setDraft] = useState(initial);
  const change = (part: Partial<McpServerDraft>) => setDraft(now => ({ ...now, ...part }));
  const reread = useReread();
  const whenShown = useWhenShown();
  const { save, saving } = useSave(window.qan.agent.mcp.save, { failed: t('provider.actionFailed') });

  const submit = async () => {
    // The Enter key can submit the form too, so a running save is checked here as well. An
    // incomplete draft or a failed save leaves the dialog open with the draft as it is.
    if (saving || !isComplete(draft) || !(await save(toConfig(draft)))) return;
    // The management dialog reads its list under the same key. Waiting for it here means that the
    // saved server is requested anew before this dialog closes.
    await reread(TOOL_SERVERS_KEY);
    whenShown(onClose);
  };
  // Builds one labelled text field, bound to the draft by its key. The address is the exception,
  // as changing it can also change the headers: moving from a.test to b.test empties a stored
  // value, and moving back restores it.
  const text = (key: 'name' | 'command' | 'args' | 'url', label: string, placeholder: string, hint?: string) => (
    <HintedField label={label} hint={hint}>
      {id => (
        <Input
          id={id}
          // Else the help on the name would have the focus, which stands before it.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus={key === 'name'}
          value={draft[key]}
          placeholder={placeholder}
          onChange={({ target: { value } }) =>
            key === 'url' ? setDraft(withUrl(draft, value, initial)) : change({ [key]: value })
          }
        />
      )}
    </HintedField>
  );
  // The dialog is mounted only while open, so `open` is fixed and closing goes through the parent.
  // While a save runs, a request to close is ignored.
  return (
    <Dialog open onOpenChange={open => !open && !saving && onClose()}>
      <DialogContent className="max-w-152" aria-describedby={undefined}>
        <form
          noValidate
          className="flex min-h-0 flex-col"
          onSubmit={event => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            void submit();
          }}
        >
          <DialogHeader>
            <DialogTitle>{t(draft.id ? 'cap.mcpDialogEdit' : 'cap.mcpDialogAdd')}</DialogTitle>
          </DialogHeader>
          <DialogBody saving={saving} className="flex flex-col gap-4">
            {text('name', t('cap.fName'), t('cap.fNamePh'), t('cap.fNameHint'))}
            <HintedField label={t('cap.fKind')}>
              {() => (
                <ChoicePills
                  ariaLabel={t('cap.fKind')}
                  value={draft.kind}
                  options={[
                    { value: 'stdio', label: t('cap.kindStdio') },
                    { value: 'http', label: t('cap.kindHttp') },
                  ]}
                  onChange={kind => change({ kind })}
                />
              )}
            </HintedField>
            {draft.kind === 'stdio' ? (
              <>
                {text('command', t('cap.fCommand'), t('cap.fCommandPh'))}
                {text('args', t('cap.fArgs'), '-y @acme/mcp-server')}
                <HintedField label={t('cap.fEnv')} hint={t('cap.fEnvHint')}>
                  {() => <KVEditor rows={draft.env} onChange={env => change({ env })} />}
                </HintedField>
              </>
            ) : (
              <>
                {text('url', 'URL', 'https://…/mcp')}
                <HintedField label={t('cap.fHeaders')} hint={t('cap.headersHint')}>
                  {() => <KVEditor rows={draft.headers} onChange={headers => change({ headers })} />}
                </HintedField>
              </>
            )}
          </DialogBody>
          <DialogFooter className="justify-end">
            <Button variant="outline" disabled={saving} onClick={onClose}>
              {t('cap.cancel')}
            </Button>
            <WorkButton type="submit" working={saving}>
              {t('cap.save')}
            </WorkButton>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
