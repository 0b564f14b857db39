/*
 * Draws the button that hides or shows a masked value and keeps no state: the owner holds
 * `revealed` and flips it in `onToggle`.
 */
import { Eye, EyeOff } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '#page/components/IconButton.tsx';

interface RevealButtonProps {
  revealed: boolean;
  onToggle: () => void;
  className?: string;
}

/** Shows a masked value, or masks it again. */
export function RevealButton({ revealed, onToggle, className }: RevealButtonProps) {
  const { t } = useTranslation('account');
  // Icon and label tell what a press will do.
  const Icon = revealed ? EyeOff : Eye;
  return (
    <IconButton
      label={t(revealed ? 'credentialFields.hide' : 'credentialFields.show')}
      className={className}
      onClick={onToggle}
    >
      <Icon aria-hidden />
    </IconButton>
  );
}
