/*
 * Shows the modal form in which a provider is created, changed, tested or removed. The draft lives
 * in `useProviderDraft`; the fields and the model list hand their changes back to it, and what it
 * returns decides which controls are enabled and which message appears. Submitting runs a test
 * first and stores only after a good verdict, while the link inside a failed verdict stores
 * directly. One call to the host runs at a time, and leaving stays possible during it.
 */
import { CircleCheck, Trash2, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ApiProviderPreset } from '#bridge/agent.ts';
import { Alert } from '#page/components/Alert.tsx';
import { Button } from '#page/components/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter, DialogHeader } from '#page/components/Dialog.tsx';
import { toggled } from '#page/components/toggled.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { SourceTitle } from '../SourceTitle.tsx';
import { ModelChoice } from './ModelChoice.tsx';
import { canSubmit, channelOf, type ProviderDraft } from './providerDraft.ts';
import { ProviderFields } from './ProviderFields.tsx';
import { testText } from './providerTestText.ts';
import { usePresetLabels } from './usePresetLabels.ts';
import { useProviderDraft } from './useProviderDraft.ts';

/**
 * The caller mounts this to open it and takes it away in `onClose`: the dialog is rendered with
 * `open` fixed and has no closed state of its own.
 */
interface ProviderDialogProps {
  /**
   * Read on the first render only, as the starting state of the draft. Showing another provider
   * needs a fresh mount, for instance through a different `key`.
   */
  initial: ProviderDraft;
  /**
   * Must hold at least one channel, since `channelOf` falls back to the first one when the draft
   * names a channel that is not in the list.
   */
  preset: ApiProviderPreset;
  /** The provider's model that new conversations take; undefined when they take another source. */
  usedModel: string | undefined;
  /** Nothing else could answer in its place. */
  isOnly: boolean;
  /** `savedId`: the provider's, unless the user has left without saving. */
  onClose: (savedId?: string) => void;
}

/** Adds or edits one use of a vendor's API. Nothing is stored before the vendor has answered, unless the user insists. */
export function ProviderDialog({ initial, preset, usedModel, isOnly, onClose }: ProviderDialogProps) {
  const { t } = useTranslation('agent');
  const { presetName } = usePresetLabels();
  // `onClose` goes in as well because the hook ends the dialog itself: with the saved id after
  // storing, without one after removing.
  const editor = useProviderDraft(initial, usedModel, onClose);
  // `told` is cleared by each change of the draft, so a verdict on screen belongs to the values on
  // screen. `search` is null while the model search is closed and a string, possibly empty, while
  // it is open.
  const { draft, told, work, search } = editor;
  // `startCreate` sets no id and `switchChannel` carries an existing one along, so this holds
  // through a change of channel. It picks the title, the submit label and whether there is a
  // delete button.
  const isNew = !draft.id;
  // Deleting is blocked while new conversations use one of its models and another source could
  // take over: a `usedModel` with `isOnly` false blocks it, the same model with `isOnly` true does
  // not.
  const isNeeded = usedModel !== undefined && !isOnly;
  const busy = work !== null;
  // A draft can be complete and still not ready, because a running call blocks the next one.
  // Testing, submitting and saving anyway share this condition.
  const ready = canSubmit(draft, preset) && !busy;
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent
        className="max-w-152"
        aria-describedby={undefined}
        onEscapeKeyDown={event => {
          // Compared with null and not by truthiness: loading models opens the search with an
          // empty string, and Escape must then close the search alone. With no search open, the
          // dialog takes the key and closes.
          if (search === null) return;
          event.preventDefault();
          editor.setSearch(null);
        }}
      >
        <form
          noValidate
          className="flex min-h-0 flex-col"
          onSubmit={event => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            // The promise can be dropped, since `attempt` in the hook turns a failed call into
            // `told`.
            if (ready) void editor.save();
          }}
        >
          <DialogHeader>
            <SourceTitle
              logo={preset.logo}
              title={
                isNew ? t('provider.dialogAdd', { name: presetName(preset) }) : `${t('provider.edit')} · ${draft.name}`
              }
            />
          </DialogHeader>
          <DialogBody>
            {/* What is being tested or stored stays what is shown. */}
            <fieldset disabled={busy} className="flex min-w-0 flex-col gap-4">
              <ProviderFields draft={draft} preset={preset} onChange={editor.change} onSwitch={editor.replace} />
              <ModelChoice
                channel={channelOf(preset, draft.channel)}
                models={draft.models}
                discovered={editor.discovered}
                usedModel={usedModel}
                search={search}
                loading={work === 'models'}
                onSearch={editor.setSearch}
                onToggle={id => editor.change({ models: toggled(draft.models, id) })}
                onLoad={() => void editor.loadModels()}
              />
            </fieldset>
            {told && (
              <Alert variant={told.ok ? 'success' : 'destructive'} className="mt-4">
                {told.ok ? <CircleCheck aria-hidden /> : <TriangleAlert aria-hidden />}
                <div className="wrap-anywhere select-text">
                  {testText(told, t)}
                  {told.canSaveAnyway && (
                    <button
                      type="button"
                      disabled={!ready}
                      className="mt-1 block font-medium underline underline-offset-2 disabled:opacity-50"
                      onClick={() => void editor.persist()}
                    >
                      {t('provider.saveAnyway')}
                    </button>
                  )}
                </div>
              </Alert>
            )}
          </DialogBody>
          <DialogFooter>
            {!isNew && (
              // A disabled button tells nothing itself.
              <span title={isNeeded ? t('provider.switchBeforeRemove') : undefined}>
                <Button
                  variant="ghost"
                  className="text-destructive hover:text-destructive"
                  disabled={busy || isNeeded}
                  onClick={() => void editor.remove()}
                >
                  <Trash2 aria-hidden />
                  {t('provider.delete')}
                </Button>
              </span>
            )}
            <div className="ml-auto flex gap-2">
              <Button variant="ghost" onClick={() => onClose()}>
                {t('provider.cancel')}
              </Button>
              <Button variant="outline" disabled={!ready} onClick={() => void editor.test()}>
                {t('provider.test')}
              </Button>
              <WorkButton type="submit" working={work === 'test'} disabled={!ready}>
                {t(work === 'test' ? 'provider.testing' : isNew ? 'provider.addAction' : 'provider.save')}
              </WorkButton>
            </div>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
