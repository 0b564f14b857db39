import { Scan, X, ZoomIn } from 'lucide-react';
import { Dialog as DialogPrimitive } from 'radix-ui';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { ModalPresence } from '#page/components/modalRegistry.ts';
import { type GuideSlide, resolveGuideUrl } from './accountGuides.ts';

interface GuideLightboxProps {
  slide: GuideSlide;
  /** Which of how many it is. */
  position: string;
  /** Shows the picture in its own size. */
  isZoomed: boolean;
  onZoom: (isZoomed: boolean) => void;
  onClose: () => void;
}

const barButton =
  'inline-flex h-8 items-center gap-1.5 rounded-control px-2.5 text-white/85 transition-colors duration-150 hover:bg-white/15 hover:text-white [&_svg]:size-4';

/** One picture over the whole window. */
export function GuideLightbox({ slide, position, isZoomed, onZoom, onClose }: GuideLightboxProps) {
  const { t } = useTranslation('account');
  const Zoom = isZoomed ? Scan : ZoomIn;
  return (
    <DialogPrimitive.Root open onOpenChange={open => !open && onClose()}>
      <DialogPrimitive.Portal>
        <DialogPrimitive.Content
          aria-describedby={undefined}
          className="app-no-drag fixed inset-0 z-300 flex flex-col bg-black/92 text-body text-white outline-none"
        >
          <ModalPresence />
          <div className="mt-10 flex h-12 shrink-0 items-center gap-1 px-4">
            <DialogPrimitive.Title className="min-w-0 flex-1 truncate font-medium">
              {slide.description}
            </DialogPrimitive.Title>
            <button type="button" className={barButton} onClick={() => onZoom(!isZoomed)}>
              <Zoom aria-hidden />
              {t(isZoomed ? 'guideGallery.fit' : 'guideGallery.zoomIn')}
            </button>
            <button
              type="button"
              aria-label={t('guideGallery.close')}
              title={t('guideGallery.close')}
              className={barButton}
              onClick={onClose}
            >
              <X aria-hidden />
            </button>
          </div>
          {/* Escape and the cross do the same by keyboard. */}
          <div role="presentation" className="flex min-h-0 flex-1 overflow-auto" onClick={onClose}>
            <button
              type="button"
              aria-label={t(isZoomed ? 'guideGallery.fit' : 'guideGallery.zoomIn')}
              className={cn('m-auto shrink-0', isZoomed ? 'cursor-zoom-out' : 'cursor-zoom-in')}
              onClick={event => {
                event.stopPropagation();
                onZoom(!isZoomed);
              }}
            >
              <img
                src={resolveGuideUrl(slide.url)}
                alt={slide.description}
                draggable={false}
                className={isZoomed ? 'max-w-none' : 'max-h-[min(82vh,100vh-136px)] max-w-[92vw]'}
              />
            </button>
          </div>
          <div className="tnum flex h-10 shrink-0 items-center justify-center text-caption text-white/70">
            {position}
          </div>
        </DialogPrimitive.Content>
      </DialogPrimitive.Portal>
    </DialogPrimitive.Root>
  );
}
