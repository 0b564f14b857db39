interface CheckLineProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

export function CheckLine({ label, checked, onChange }: CheckLineProps) {
  return (
    <label className="flex w-fit items-start gap-2">
      <input
        type="checkbox"
        className="mt-0.5 size-4 shrink-0 accent-brand"
        checked={checked}
        onChange={event => onChange(event.target.checked)}
      />
      {label}
    </label>
  );
}
