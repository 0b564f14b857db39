import { useTranslation } from 'react-i18next';
import { isPort } from '#common/isPort.ts';
import { EditorField } from './EditorField.tsx';

interface PortFieldProps {
  label: string;
  /** 0 for none, and no number for text that is none. */
  port: number | undefined;
  onChange: (port: number) => void;
}

export function PortField({ label, port = 0, onChange }: PortFieldProps) {
  const { t } = useTranslation('common');
  return (
    <EditorField
      label={label}
      type="number"
      value={port === 0 ? '' : port}
      problem={port === 0 || isPort(port) ? undefined : t('workspace.sharedUriError.port')}
      change={text => onChange(Number(text))}
    />
  );
}
