import '../config/theme.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { queryClient } from '../api/queryClient.ts';
import { ConfirmProvider } from '../components/useConfirm.tsx';
import { ToastProvider } from '../components/useToast.tsx';
import { i18n } from '../config/i18n.ts';
import { applyThemeToDocument, isSupportedTheme } from '../config/theme.ts';
import { Gallery } from './Gallery.tsx';

// gallery.html?theme=light&lang=en&section=states shows one section as it is to be looked at.
const wanted = new URLSearchParams(window.location.search);
const theme = wanted.get('theme');
if (isSupportedTheme(theme)) applyThemeToDocument(theme);
void i18n.changeLanguage(wanted.get('lang') ?? 'en');

createRoot(document.getElementById('root')!).render(
  <QueryClientProvider client={queryClient}>
    <MemoryRouter>
      <ToastProvider>
        <ConfirmProvider>
          <Gallery initialSection={wanted.get('section')} />
        </ConfirmProvider>
      </ToastProvider>
    </MemoryRouter>
  </QueryClientProvider>,
);
