/*
 * Collects a vendor, channel, region, key and model in a dialog and saves them as one provider.
 * State holds just the user's choices and the typed text. The preset, channel, site, model and
 * completeness are worked out from it on each render, so they can't disagree with it. The submit
 * step sends these derived values, and onSaved runs when the save returns something truthy.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ApiProviderPreset } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { useSave } from '#page/components/useSave.ts';

interface ProviderDialogProps {
  presets: readonly ApiProviderPreset[];
  onClose: () => void;
  onSaved: () => void;
}

const asOption = (value: string, label: string) => ({ value, label, searchText: label.toLowerCase() });

/** Adds a vendor's models with the user's own key. */
export function ProviderDialog({ presets, onClose, onSaved }: ProviderDialogProps) {
  const { t } = useTranslation('agent');
  // Read on the first render: later changes to the presets don't move the choice.
  const [presetId, setPresetId] = useState(presets[0]?.id ?? '');
  const [transport, setTransport] = useState('');
  const [region, setRegion] = useState<'intl' | 'cn'>('intl');
  // Typed text by field key. A channel's own fields are stored under "extra." plus their key, so
  // one called "name" can't overwrite the provider's name.
  const [entered, setEntered] = useState<Readonly<Record<string, string>>>({});
  // A bad character in the key is recognised by a code inside the error message and gets its own
  // text; other failures share a general one.
  const { save, saving } = useSave(window.qan.agent.providers.save, {
    failed: error =>
      errorMessage(error)?.includes('BAD_KEY_CHAR') ? t('providerTest.badKeyChar') : t('provider.actionFailed'),
  });

  const preset = presets.find(({ id }) => id === presetId);
  // A transport that this preset lacks, or none picked yet, falls back to the first channel.
  const channel = preset?.channels.find(known => known.transport === transport) ?? preset?.channels[0];
  // Renders nothing without a preset or without a channel. Hooks must stay above this return, or
  // their order would change between renders.
  if (!preset || !channel) return null;
  const { intl, cn } = channel.endpoints;
  // The user's region counts only if the channel has both endpoints. With just a cn endpoint the
  // site is "cn" even while region is still "intl".
  const site = intl && cn ? region : cn ? 'cn' : 'intl';
  const endpoint = channel.endpoints[site];
  const extraFields = channel.fields ?? [];
  const valueOf = (key: string) => entered[key]?.trim() ?? '';
  // A typed id wins over the channel's first model. The model field is therefore marked as
  // required only when the channel lists no models.
  const model = valueOf('model') || (channel.models[0]?.id ?? '');
  // For these presets the address must be typed; for others the endpoint is merely shown as the
  // placeholder.
  const needsAddress = preset.id.endsWith('-compat');
  // Values are trimmed before the check, so a key of nothing but spaces doesn't enable the button.
  const complete =
    valueOf('apiKey') &&
    model &&
    (!needsAddress || valueOf('baseUrl')) &&
    extraFields.every(({ key, required }) => !required || valueOf(`extra.${key}`));

  // Called as a function rather than rendered as a component: a component defined here would be a
  // new type on each render, and the input would lose focus at every keystroke.
  const input = (key: string, label: string, placeholder = '', required = false) => (
    <Field key={key} label={label} required={required}>
      {id => (
        <Input
          id={id}
          type={key === 'apiKey' ? 'password' : 'text'}
          autoComplete="off"
          placeholder={placeholder}
          value={entered[key] ?? ''}
          onChange={event => setEntered(now => ({ ...now, [key]: event.target.value }))}
        />
      )}
    </Field>
  );
  const submit = async () => {
    // Sends the derived site and channel, not the raw choices. The extra fields go out under their
    // plain keys, with optional blank ones included as empty text.
    const saved = await save({
      presetId,
      name: valueOf('name'),
      channel: channel.transport,
      region: site,
      apiKey: valueOf('apiKey'),
      baseUrl: valueOf('baseUrl'),
      models: [model],
      extra: Object.fromEntries(extraFields.map(({ key }) => [key, valueOf(`extra.${key}`)])),
    });
    if (saved) onSaved();
  };

  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className="max-w-120">
        <DialogHeader>
          <DialogTitle>{t('provider.addTitle')}</DialogTitle>
        </DialogHeader>
        <div className="flex flex-col gap-3 overflow-y-auto p-4">
          <SearchableSelect
            ariaLabel={t('provider.vendors')}
            value={presetId}
            onChange={id => {
              // The channel and the typed text belong to the old vendor, so they are dropped with
              // it; otherwise its key could be submitted for the new one. The region may stay,
              // because the site is worked out anew.
              setPresetId(id);
              setTransport('');
              setEntered({});
            }}
            options={presets.map(({ id, name }) => asOption(id, name))}
          />
          {preset.channels.length > 1 && (
            <SearchableSelect
              ariaLabel={t('provider.colChannel')}
              value={channel.transport}
              onChange={setTransport}
              options={preset.channels.map(known => asOption(known.transport, known.label))}
            />
          )}
          {intl && cn && (
            <div className="flex gap-2">
              {(['intl', 'cn'] as const).map(choice => (
                <Button
                  key={choice}
                  size="sm"
                  variant={choice === site ? 'default' : 'outline'}
                  aria-pressed={choice === site}
                  onClick={() => setRegion(choice)}
                >
                  {t(choice === 'cn' ? 'provider.cn' : 'provider.global')}
                </Button>
              ))}
            </div>
          )}
          {input('name', t('provider.colName'), t('provider.namePlaceholder'))}
          {input('apiKey', 'API Key', '', true)}
          {input('baseUrl', 'Base URL', endpoint, needsAddress)}
          {extraFields.map(({ key, label, placeholder, required }) =>
            input(`extra.${key}`, label, placeholder, required),
          )}
          {input('model', t('provider.claudeModelId'), channel.models[0]?.id, !channel.models.length)}
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t('provider.cancel')}
          </Button>
          <Button disabled={!complete || saving} onClick={() => void submit()}>
            {t('provider.addAction')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
