import { useMutation, useQueryClient, type QueryClient } from '@tanstack/react-query';
import { blockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import { useHttpClient } from '../http/http-client-context';

/** Blocks the owner of a template. Resolves when the lists of templates were read again without theirs. */
async function blockTemplateOwner(http: HttpClient, cache: QueryClient, ownerId: string): Promise<void> {
  await blockPerson(http, ownerId);
  await cache.invalidateQueries({ queryKey: TEMPLATE_CARDS_ROOT });
}

export function useTemplateOwnerBlock() {
  const http = useHttpClient();
  const cache = useQueryClient();
  return useMutation({ mutationFn: (ownerId: string) => blockTemplateOwner(http, cache, ownerId) });
}
