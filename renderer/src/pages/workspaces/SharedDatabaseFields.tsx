import { ClipboardPaste, Database } from 'lucide-react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SharedDb } from '#bridge/workspace.ts';
import { validateSharedDbConnection } from '#common/sharedDb.ts';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Input } from '#page/components/Input.tsx';
import { Label } from '#page/components/Label.tsx';
import { SectionTitle } from './ConnectionSettings.tsx';
import { EditorField } from './EditorField.tsx';
import { PortField } from './PortField.tsx';
import { parseSharedDbUri } from './sharedDbUri.ts';

const PRODUCT = 'PostgreSQL';

/** What is wrong with what was typed; what is merely missing speaks for itself. */
const SHOWN_FAULTS = ['passwordChars', 'nameChars'];

interface SharedDatabaseFieldsProps {
  conn: SharedDb;
  password: string;
  onChange: (conn: SharedDb, password: string) => void;
  /** What an empty password means. */
  passwordHint?: string;
}

/** A team's database, entered field by field or pasted as one connection string. */
export function SharedDatabaseFields({ conn, password, onChange, passwordHint = '' }: SharedDatabaseFieldsProps) {
  const { t } = useTranslation('common');
  const [importing, setImporting] = useState(false);
  const fault = validateSharedDbConnection({ ...conn, password: password || 'stored' });
  const change = (part: Partial<SharedDb>) => onChange({ ...conn, ...part }, password);
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="-mb-1 flex flex-wrap items-center justify-between gap-x-2">
        <SectionTitle Icon={Database}>{PRODUCT}</SectionTitle>
        <Button
          variant="ghost"
          size="sm"
          className="-mr-2.5 ml-auto"
          aria-expanded={importing}
          onClick={() => setImporting(!importing)}
        >
          <ClipboardPaste aria-hidden />
          {t('workspace.importUri.open')}
        </Button>
      </div>
      {importing && (
        <UriImport
          onImport={({ password: found, ...database }) => {
            onChange(database, found);
            setImporting(false);
          }}
        />
      )}
      <div className="grid grid-cols-[minmax(0,1fr)_96px] gap-3">
        <EditorField label={t('workspace.editConnection.host')} value={conn.host} change={host => change({ host })} />
        <PortField label={t('workspace.editConnection.port')} port={conn.port} onChange={port => change({ port })} />
      </div>
      <div className="grid gap-3 min-[480px]:grid-cols-2">
        <EditorField
          label={t('workspace.editConnection.database')}
          value={conn.database}
          change={database => change({ database })}
        />
        <EditorField label={t('workspace.editConnection.user')} value={conn.user} change={user => change({ user })} />
      </div>
      <EditorField
        label={t('workspace.editConnection.password')}
        type="password"
        value={password}
        change={text => onChange(conn, text)}
        placeholder={passwordHint}
      />
      {fault && SHOWN_FAULTS.includes(fault) && (
        <FailureText className="text-caption">{t(`workspace.sharedUriError.${fault}`)}</FailureText>
      )}
    </div>
  );
}

/** Mounted while it is open, so that it always opens empty. */
function UriImport({ onImport }: { onImport: (connection: SharedDb & { password: string }) => void }) {
  const { t } = useTranslation('common');
  const id = useId();
  const [text, setText] = useState('');
  const [fault, setFault] = useState('');
  const fill = () => {
    const connection = parseSharedDbUri(text);
    if ('error' in connection) setFault(t(`workspace.sharedUriError.${connection.error}`));
    else onImport(connection);
  };
  return (
    <div className="grid gap-2 rounded-control bg-foreground/4 p-3">
      <Label htmlFor={id}>{t('workspace.sharedUri')}</Label>
      <Input
        id={id}
        // It holds a password.
        type="password"
        autoComplete="new-password"
        spellCheck={false}
        placeholder="postgresql://user:password@host:5432/postgres"
        aria-invalid={!!fault}
        value={text}
        onChange={event => {
          setText(event.target.value);
          setFault('');
        }}
        onKeyDown={event => {
          // Not the form around it.
          if (event.key !== 'Enter') return;
          event.preventDefault();
          if (text.trim()) fill();
        }}
      />
      {fault && <FailureText className="text-caption">{fault}</FailureText>}
      <Button variant="secondary" size="sm" className="justify-self-start" disabled={!text.trim()} onClick={fill}>
        {t('workspace.importUri.apply')}
      </Button>
    </div>
  );
}
