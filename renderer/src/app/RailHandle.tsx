import { type PointerEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { DEFAULT_RAIL_WIDTH } from './railWidth.ts';

/** Pixels of one press of an arrow key. */
const STEP = 16;

interface RailHandleProps {
  min: number;
  max: number;
  width: number;
  onResize: (width: number) => void;
}

/** Makes the rail at the right wider or narrower. */
export function RailHandle({ min, max, width, onResize }: RailHandleProps) {
  const { t } = useTranslation();
  const label = t('layout.resizePane');
  const start = useRef<{ x: number; width: number }>(undefined);
  const end = () => {
    start.current = undefined;
  };
  const press = (event: PointerEvent<HTMLDivElement>) => {
    if (event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    start.current = { x: event.clientX, width };
  };
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a separator that can be moved is no line
      role="separator"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the arrow keys move it
      tabIndex={0}
      aria-orientation="vertical"
      aria-label={label}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={width}
      title={label}
      className="absolute inset-y-0 -left-1 z-1 w-2 cursor-col-resize touch-none transition-colors duration-150 outline-none hover:bg-brand/40 focus-visible:bg-brand"
      onPointerDown={press}
      onPointerMove={({ clientX }) => {
        if (start.current) onResize(start.current.width + start.current.x - clientX);
      }}
      onPointerUp={end}
      onPointerCancel={end}
      onLostPointerCapture={end}
      onDoubleClick={() => onResize(DEFAULT_RAIL_WIDTH)}
      onKeyDown={({ key }) => {
        if (key === 'ArrowLeft') onResize(width + STEP);
        if (key === 'ArrowRight') onResize(width - STEP);
      }}
    />
  );
}
