import { type DragEvent, type ReactNode, type RefObject, useState } from 'react';
import { cn } from '#page/components/classNames.ts';

interface KeyDropZoneProps {
  /** Of the file chooser. */
  id?: string;
  /** Which files the chooser offers. */
  accept: string;
  disabled: boolean;
  onFiles: (files: File[]) => void;
  /** Opens the chooser when it is clicked. */
  chooser: RefObject<HTMLInputElement | null>;
  label: string;
  children: ReactNode;
}

/** Takes a key file by drag and drop, or through the page's file chooser. */
export function KeyDropZone({ id, accept, disabled, onFiles, chooser, label, children }: KeyDropZoneProps) {
  const [dragging, setDragging] = useState(false);
  const drag = (event: DragEvent, over: boolean) => {
    event.preventDefault();
    setDragging(over && !disabled);
  };
  return (
    <div
      data-dragging={dragging || undefined}
      onDragOver={event => drag(event, true)}
      onDragLeave={event => drag(event, event.currentTarget.contains(event.relatedTarget as Node | null))}
      onDrop={event => {
        drag(event, false);
        if (!disabled) onFiles([...event.dataTransfer.files]);
      }}
      className={cn(
        'flex flex-wrap items-center gap-x-4 gap-y-3 rounded-card border border-dashed border-border px-4 py-3.5',
        'transition-colors duration-150 data-dragging:border-brand data-dragging:bg-brand/8',
      )}
    >
      {children}
      <input
        id={id}
        ref={chooser}
        type="file"
        accept={accept}
        aria-label={label}
        tabIndex={-1}
        disabled={disabled}
        className="hidden"
        onChange={event => {
          onFiles([...(event.target.files ?? [])]);
          // The same file can be chosen again.
          event.target.value = '';
        }}
      />
    </div>
  );
}
