/*
 * A password field that can be given a button to show and hide its text; the text itself stays
 * with the caller.
 */
import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { IconButton } from './IconButton.tsx';
import { Input } from './Input.tsx';

/** A field whose text is shown as dots until the user asks to see it. */
export function SecretInput({ revealable = false, ...props }: ComponentProps<'input'> & { revealable?: boolean }) {
  const { t } = useTranslation('notification');
  // Each newly mounted field starts hidden, and the choice is not kept beyond it.
  const [shown, setShown] = useState(false);
  // The icon, like the label, tells what a click will do, not the present state.
  const Icon = shown ? EyeOff : Eye;
  // The right padding keeps long text from running under the button.
  return (
    <div className="relative">
      <Input type={shown ? 'text' : 'password'} autoComplete="off" className={cn(revealable && 'pr-10')} {...props} />
      {revealable && (
        <IconButton
          label={t(shown ? 'hideValue' : 'showValue')}
          className="absolute top-1 right-1"
          onClick={() => setShown(!shown)}
        >
          <Icon aria-hidden />
        </IconButton>
      )}
    </div>
  );
}
