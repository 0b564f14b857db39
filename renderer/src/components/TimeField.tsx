import { useState } from 'react';
import { Input } from './Input.tsx';

interface TimeFieldProps {
  /** HH:MM, or empty while what is typed is no time of day. */
  value: string;
  onChange: (time: string) => void;
  ariaLabel: string;
}

/** "9:30", "930", "9,30" and "9h30" all mean half past nine, "18" and "6 pm" six; none while it is no time of day. */
function readTime(text: string): string | undefined {
  const typed = text
    .normalize('NFKC')
    .trim()
    .replaceAll(/[\s.,h-]+(?=\d)/gi, ':');
  const [, digits, minute = '00', half] =
    /^(\d{1,2})(?::?([0-5]\d))?\s*(?:h|uhr)?(?:([ap])\.?m\.?)?$/i.exec(typed) ?? [];
  const hour = half && Number(digits) <= 12 ? (Number(digits) % 12) + (/p/i.test(half) ? 12 : 0) : Number(digits);
  return hour < 24 ? `${String(hour).padStart(2, '0')}:${minute}` : undefined;
}

/** A time of day by the 24-hour clock, whatever the system's own is. */
export function TimeField({ value, onChange, ariaLabel }: TimeFieldProps) {
  const [typed, setTyped] = useState<string>();
  return (
    <Input
      value={typed ?? value}
      inputMode="numeric"
      aria-label={ariaLabel}
      className="tnum h-8 w-16 px-2.5"
      onChange={event => {
        const { value: text } = event.target;
        setTyped(text);
        onChange(readTime(text) ?? '');
      }}
      // What couldn't be read stays to be mended.
      onBlur={() => value && setTyped(undefined)}
    />
  );
}
