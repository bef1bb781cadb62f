import { useQuery } from '@tanstack/react-query';
import { readPointUsage, readPriceList } from '@velmora/core/settings/usage/usage-requests';
import { useHttpClient } from '../../http/http-client-context';
import { useToday } from '../../shared/use-today';

export function usePointUsage() {
  const http = useHttpClient();
  // Weeks and months begin at midnight, so the points are read again each day.
  const today = useToday().toString();
  return useQuery({ queryKey: ['settings', 'point-usage', today], queryFn: () => readPointUsage(http) });
}

export function usePriceList() {
  const http = useHttpClient();
  return useQuery({ queryKey: ['settings', 'price-list'], queryFn: () => readPriceList(http) });
}
