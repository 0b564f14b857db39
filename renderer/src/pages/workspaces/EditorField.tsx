import { type ComponentProps, useId } from 'react';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { Input } from '#page/components/Input.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { Label } from '#page/components/Label.tsx';

interface EditorFieldProps extends Pick<ComponentProps<'input'>, 'min' | 'max' | 'placeholder'> {
  label: string;
  value: string | number;
  change: (text: string) => void;
  type?: 'text' | 'number' | 'password' | 'url';
  /** What is wrong with what has been typed, told once the user goes on. */
  problem?: string | undefined;
  hint?: string;
}

/** A labelled line of text. No browser offers to fill it in. */
export function EditorField({ label, change, type = 'text', problem, hint, ...input }: EditorFieldProps) {
  const id = useId();
  return (
    <div className="min-w-0">
      <Label htmlFor={id} className="mb-1">
        {label}
      </Label>
      {type === 'number' ? (
        <NumberInput id={id} onChange={change} {...input} />
      ) : (
        <Input
          id={id}
          type={type}
          autoComplete={type === 'password' ? 'new-password' : 'off'}
          spellCheck={false}
          aria-invalid={problem !== undefined}
          aria-describedby={hint && `${id}-hint`}
          className="peer"
          onChange={event => change(event.target.value)}
          {...input}
        />
      )}
      {/* It takes no more room than there was: what the user presses next must not move away. */}
      {problem && (
        <FailureText className={cn('mt-1 text-caption', hint ? 'peer-focus:hidden' : 'peer-focus:invisible')}>
          {problem}
        </FailureText>
      )}
      {hint && (
        <p
          id={`${id}-hint`}
          className={cn('mt-1 text-caption text-muted-foreground', problem && 'hidden peer-focus:block')}
        >
          {hint}
        </p>
      )}
    </div>
  );
}
