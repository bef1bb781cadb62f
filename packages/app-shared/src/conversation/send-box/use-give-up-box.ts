import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useContext } from 'react';
import { forgetPlace } from './use-kept-for-place';
import { useUnsentMessages } from './use-unsent-messages';

/** Returns a function that gives up what was written in a send box which can never be opened again. */
export function useGiveUpBox(): (place: string) => void {
  const page = useContext(PageServicesContext);
  const unsent = useUnsentMessages();
  return (place) => {
    const { messages, remove } = unsent.getState();
    for (const message of messages) if (message.place === place) remove(message);
    if (page) forgetPlace(page, place);
  };
}
