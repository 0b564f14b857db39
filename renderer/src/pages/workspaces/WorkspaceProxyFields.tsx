import { Globe, KeyRound, LockKeyhole, type LucideIcon, ShieldCheck, Unplug } from 'lucide-react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProxySecretFlags, ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { KeptSecret, type SecretChange } from '#page/components/KeptSecret.tsx';
import { Label } from '#page/components/Label.tsx';
import { Select } from '#page/components/Select.tsx';
import { Textarea } from '#page/components/Textarea.tsx';
import { EditorField } from './EditorField.tsx';
import { PortField } from './PortField.tsx';
import { unpinned, withKind } from './route.ts';

type Choice<Value> = { value: Value; labelKey: string; Icon: LucideIcon };

const KINDS: Choice<WorkspaceProxy['kind']>[] = [
  { value: 'none', labelKey: 'proxy.kindNone', Icon: Unplug },
  { value: 'ssh', labelKey: 'proxy.kindSsh', Icon: ShieldCheck },
  { value: 'http', labelKey: 'proxy.kindHttp', Icon: Globe },
  { value: 'socks5', labelKey: 'proxy.kindSocks5', Icon: Globe },
];

const SSH_AUTHS: Choice<NonNullable<WorkspaceProxy['sshAuth']>>[] = [
  { value: 'key', labelKey: 'proxy.authKey', Icon: KeyRound },
  { value: 'password', labelKey: 'proxy.authPassword', Icon: LockKeyhole },
  { value: 'agent', labelKey: 'proxy.authAgent', Icon: ShieldCheck },
];

interface WorkspaceProxyFieldsProps {
  proxy: WorkspaceProxy;
  setProxy: (proxy: WorkspaceProxy) => void;
  /** An absent one keeps what is stored. */
  secrets: ProxySecrets;
  setSecrets: (secrets: ProxySecrets) => void;
  /** What is stored already. */
  flags: ProxySecretFlags;
  /** What was stored for another server. */
  lapsed: ProxySecretFlags;
  /** Of the two selects; the fields follow the fieldset around them. */
  disabled?: boolean;
}

/** Edits the draft of a route and of its secrets. */
export function WorkspaceProxyFields({
  proxy,
  setProxy,
  secrets,
  setSecrets,
  flags,
  lapsed,
  disabled = false,
}: WorkspaceProxyFieldsProps) {
  const { t } = useTranslation('common');
  const { kind, sshAuth = 'key' } = proxy;
  const secret = (name: keyof ProxySecrets, flag: keyof ProxySecretFlags) => ({
    value: secrets[name],
    change: (value: SecretChange) => {
      const { [name]: _, ...others } = secrets;
      setSecrets(value === undefined ? others : { ...others, [name]: value });
    },
    isKept: flags[flag],
    keptText: t(name === 'keyContent' ? 'proxy.keyContentKeep' : 'proxy.passwordKeep'),
    placeholder: lapsed[flag] ? t('secret.anew') : name === 'keyContent' ? '-----BEGIN OPENSSH PRIVATE KEY-----' : '',
  });
  return (
    <div className="grid gap-3">
      <ChoiceField
        label={t('proxy.kind')}
        value={kind}
        choices={KINDS}
        disabled={disabled}
        onChange={next => setProxy(withKind(proxy, next))}
      />
      {kind !== 'none' && (
        <>
          <div className="grid gap-3 min-[480px]:grid-cols-[minmax(0,1fr)_96px]">
            <EditorField
              label={t('proxy.host')}
              value={proxy.host ?? ''}
              change={host => setProxy(unpinned({ ...proxy, host }))}
            />
            <PortField
              label={t('proxy.port')}
              port={proxy.port}
              onChange={port => setProxy(unpinned({ ...proxy, port }))}
            />
          </div>
          <EditorField
            label={t('proxy.username')}
            value={proxy.username ?? ''}
            change={username => setProxy({ ...proxy, username })}
          />
          {kind === 'ssh' && (
            <ChoiceField
              label={t('proxy.sshAuth')}
              value={sshAuth}
              choices={SSH_AUTHS}
              disabled={disabled}
              onChange={next => setProxy({ ...proxy, sshAuth: next })}
            />
          )}
          {(kind !== 'ssh' || sshAuth === 'password') && (
            <KeptSecret {...secret('password', 'hasPassword')}>
              {field => <EditorField label={t('proxy.password')} type="password" {...field} />}
            </KeptSecret>
          )}
          {kind === 'ssh' && sshAuth === 'key' && (
            <>
              <EditorField
                label={t('proxy.keyPath')}
                value={proxy.sshKeyPath ?? ''}
                change={sshKeyPath => setProxy({ ...proxy, sshKeyPath })}
                placeholder="~/.ssh/id_ed25519"
              />
              <KeptSecret {...secret('keyContent', 'hasKeyContent')}>{field => <KeyField {...field} />}</KeptSecret>
              <KeptSecret {...secret('passphrase', 'hasPassphrase')}>
                {field => <EditorField label={t('proxy.passphrase')} type="password" {...field} />}
              </KeptSecret>
            </>
          )}
        </>
      )}
    </div>
  );
}

interface ChoiceFieldProps<Value> {
  label: string;
  value: Value;
  choices: Choice<Value>[];
  disabled: boolean;
  onChange: (value: Value) => void;
}

function ChoiceField<Value extends string>({ label, value, choices, disabled, onChange }: ChoiceFieldProps<Value>) {
  const { t } = useTranslation('common');
  const id = useId();
  const options = choices.map(({ value: each, labelKey, Icon }) => ({
    value: each,
    label: (
      <span className="flex items-center gap-2">
        <Icon aria-hidden className="size-4 shrink-0 text-muted-on-shell" />
        <span className="truncate">{t(labelKey)}</span>
      </span>
    ),
  }));
  return (
    <div className="min-w-0">
      <Label htmlFor={id} className="mb-1">
        {label}
      </Label>
      <Select id={id} ariaLabel={label} value={value} options={options} disabled={disabled} onChange={onChange} />
    </div>
  );
}

function KeyField({
  value,
  change,
  placeholder,
}: {
  value: string;
  change: (text: string) => void;
  placeholder: string;
}) {
  const { t } = useTranslation('common');
  const id = useId();
  return (
    <div>
      <Label htmlFor={id} className="mb-1">
        {t('proxy.keyContent')}
      </Label>
      <Textarea
        id={id}
        rows={3}
        autoComplete="off"
        spellCheck={false}
        className="block min-h-0 font-mono text-[11px] leading-[18px]"
        value={value}
        placeholder={placeholder}
        onChange={event => change(event.target.value)}
      />
    </div>
  );
}
