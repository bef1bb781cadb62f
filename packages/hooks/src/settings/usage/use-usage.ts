import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readPointUsage, readPriceList } from '@velmora/core/settings/usage/usage-requests';
import { useHttpClient } from '../../http/http-client-context';

type Http = Pick<HttpClient, 'json'>;

export const pointUsageQuery = (http: Http) =>
  queryOptions({ queryKey: ['settings', 'point-usage'], queryFn: () => readPointUsage(http) });

export const usePointUsage = () => useQuery(pointUsageQuery(useHttpClient()));

export const priceListQuery = (http: Http) =>
  queryOptions({ queryKey: ['settings', 'price-list'], queryFn: () => readPriceList(http) });

export const usePriceList = () => useQuery(priceListQuery(useHttpClient()));
