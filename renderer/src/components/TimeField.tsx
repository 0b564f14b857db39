import { useState } from 'react';
import { Input } from './Input.tsx';

interface TimeFieldProps {
  /** HH:MM. */
  value: string;
  onChange: (time: string) => void;
  ariaLabel: string;
}

/** "9:30", "930" and "09.30" all mean half past nine, and "18" six; none while the text is no time of day. */
function readTime(text: string): string | undefined {
  const [, hour, minute = '00'] = /^\s*(\d{1,2})(?:[:.：]?([0-5]\d))?\s*$/.exec(text) ?? [];
  return hour !== undefined && Number(hour) < 24 ? `${hour.padStart(2, '0')}:${minute}` : undefined;
}

/** A time of day by the 24-hour clock, whatever the system's own is. */
export function TimeField({ value, onChange, ariaLabel }: TimeFieldProps) {
  /** What is being typed, and the time that stood there. */
  const [typed, setTyped] = useState<{ text: string; before: string } | null>(null);
  return (
    <Input
      value={typed?.text ?? value}
      inputMode="numeric"
      aria-label={ariaLabel}
      className="tnum h-8 w-16 px-2.5"
      onChange={event => {
        const { value: text } = event.target;
        const before = typed?.before ?? value;
        setTyped({ text, before });
        onChange(readTime(text) ?? before);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}
