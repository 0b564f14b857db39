import { ChevronLeft, ChevronRight, Maximize2 } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { isZhLang } from '#page/components/dateLabels.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { getGuideSlides, resolveGuideUrl } from './accountGuides.ts';
import { GuideLightbox } from './GuideLightbox.tsx';

/** The viewer's height where its thumbnails have room beside it. */
const VIEWER_H = '@min-[640px]:h-[360px]';

const round = cn(
  'absolute grid size-8 place-items-center rounded-full border border-border bg-popover/90 text-foreground shadow-float',
  'transition-colors duration-150 hover:bg-accent [&_svg]:size-4',
);

/** Shows step by step how an account of a provider is set up. */
export function AccountGuideGallery({ provType }: { provType: string }) {
  const { t, i18n } = useTranslation('account');
  const slides = getGuideSlides(provType, isZhLang(i18n.language) ? 'cn' : 'en');
  const [index, setIndex] = useKeyedState(slides.map(({ url }) => url).join('|'), 0);
  const [isOpen, setOpen] = useState(false);
  const [isZoomed, setZoomed] = useState(false);

  const step = (by: 1 | -1) => {
    setZoomed(false);
    setIndex((index + by + slides.length) % slides.length);
  };
  const close = () => {
    setOpen(false);
    setZoomed(false);
  };
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'ArrowLeft') step(-1);
    else if (event.key === 'ArrowRight') step(1);
    else if (event.key === 'Escape' && isOpen) {
      // It closes the picture, not also the dialog or the view around it.
      event.preventDefault();
      event.stopImmediatePropagation();
      close();
    }
  });
  const hasSlides = slides.length > 0;
  useEffect(() => {
    if (!hasSlides) return;
    const listener = (event: KeyboardEvent) => onKey(event);
    window.addEventListener('keydown', listener, true);
    return () => window.removeEventListener('keydown', listener, true);
  }, [hasSlides]);

  const slide = slides[index];
  if (!slide) {
    return (
      <p className="rounded-card border border-dashed border-border p-4 text-muted-foreground">
        {t('guideGallery.empty')}
      </p>
    );
  }
  const position = `${index + 1} / ${slides.length}`;
  const isSeveral = slides.length > 1;
  return (
    <div className="@container">
      <div className={cn('flex flex-col gap-3 @min-[640px]:flex-row', VIEWER_H)}>
        <div className="relative aspect-[16/10] min-w-0 overflow-hidden rounded-card border border-border bg-secondary @min-[640px]:aspect-auto @min-[640px]:flex-1">
          <button
            type="button"
            aria-label={t('guideGallery.expand')}
            className="block size-full cursor-zoom-in"
            onClick={() => setOpen(true)}
          >
            <img
              src={resolveGuideUrl(slide.url)}
              alt={slide.description}
              draggable={false}
              className="size-full object-contain"
            />
          </button>
          <button
            type="button"
            aria-label={t('guideGallery.expand')}
            title={t('guideGallery.expand')}
            className={cn(round, 'top-2 right-2')}
            onClick={() => setOpen(true)}
          >
            <Maximize2 aria-hidden />
          </button>
          {isSeveral && (
            <>
              <button
                type="button"
                aria-label={t('guideGallery.prev')}
                title={t('guideGallery.prev')}
                className={cn(round, 'top-1/2 left-2 -translate-y-1/2')}
                onClick={() => step(-1)}
              >
                <ChevronLeft aria-hidden />
              </button>
              <button
                type="button"
                aria-label={t('guideGallery.next')}
                title={t('guideGallery.next')}
                className={cn(round, 'top-1/2 right-2 -translate-y-1/2')}
                onClick={() => step(1)}
              >
                <ChevronRight aria-hidden />
              </button>
            </>
          )}
        </div>
        {isSeveral && (
          <div className="flex gap-2 overflow-auto @min-[640px]:w-36 @min-[640px]:flex-col">
            {slides.map(({ url, description }, place) => (
              <button
                key={url}
                type="button"
                title={description}
                aria-label={description}
                aria-current={place === index}
                className={cn(
                  'aspect-[16/10] w-28 shrink-0 overflow-hidden rounded-control border bg-secondary transition-opacity duration-150 @min-[640px]:w-full',
                  place === index ? 'border-brand' : 'border-border opacity-55 hover:opacity-100',
                )}
                onClick={() => {
                  setZoomed(false);
                  setIndex(place);
                }}
              >
                <img src={resolveGuideUrl(url)} alt="" draggable={false} className="size-full object-cover" />
              </button>
            ))}
          </div>
        )}
      </div>
      <p className="tnum mt-2 flex gap-3 text-caption text-muted-foreground">
        {slide.description && <span className="text-foreground">{slide.description}</span>}
        <span>{position}</span>
      </p>
      {isOpen && (
        <GuideLightbox slide={slide} position={position} isZoomed={isZoomed} onZoom={setZoomed} onClose={close} />
      )}
    </div>
  );
}
