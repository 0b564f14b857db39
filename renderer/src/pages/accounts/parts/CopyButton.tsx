import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';

const COPIED_MS = 1500;

export function CopyButton({ text }: { text: string }) {
  const { t } = useTranslation('account');
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return undefined;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);
  // Without a clipboard nothing was copied, and nothing says so.
  const copy = () =>
    navigator.clipboard.writeText(text).then(
      () => setCopied(true),
      () => undefined,
    );
  return (
    <Button variant="outline" size="sm" className="h-[26px] text-caption" onClick={() => void copy()}>
      {t(copied ? 'permissionTable.copied' : 'permissionTable.copy')}
    </Button>
  );
}
