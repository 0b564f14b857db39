import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { useCopy } from '#page/components/useCopy.ts';

export function CopyButton({ text }: { text: string }) {
  const { t } = useTranslation('account');
  const { copied, copy } = useCopy();
  return (
    <Button variant="outline" size="sm" className="h-[26px] text-caption" onClick={() => void copy(text)}>
      {t(copied ? 'permissionTable.copied' : 'permissionTable.copy')}
    </Button>
  );
}
