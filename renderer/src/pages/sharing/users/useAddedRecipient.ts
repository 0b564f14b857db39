import { useMutation } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { SharingService } from '#page/api/SharingService.ts';
import { useToast } from '#page/components/useToast.tsx';
import { refusalText } from '../parts/refusalText.ts';

/** How long the user must have stopped typing, in milliseconds. */
const TYPING_PAUSE = 600;
/** A spinner that stands for less is a flicker. */
const SHORTEST_SPINNER = 600;

const pause = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));

/** Adds whoever has this address as a recipient, once it is typed; an empty one asks for nobody. */
export function useAddedRecipient(address: string, onAdded: (userEmail: string) => void) {
  const { t } = useTranslation('sharing');
  const toast = useToast();
  const { mutate, reset, isPending, error, variables } = useMutation({
    mutationFn: async (userEmail: string) => {
      const [{ data }] = await Promise.all([SharingService.addRbacUser(userEmail), pause(SHORTEST_SPINNER)]);
      return data?.rbacUser?.userEmail || userEmail;
    },
    onSuccess: userEmail => {
      toast.success(t('userAdded'));
      onAdded(userEmail);
    },
  });
  // An answer that comes late tells nothing about the address that has been typed since.
  const isRefused = error !== null && variables === address;
  useEffect(() => {
    if (!address || isPending || isRefused) return;
    const timer = setTimeout(() => mutate(address), TYPING_PAUSE);
    return () => clearTimeout(timer);
  }, [address, isPending, isRefused, mutate]);

  return {
    refusal: isRefused ? refusalText(error, t) : undefined,
    /** Lets a refused address be asked for again. */
    forget: () => !isPending && reset(),
  };
}
