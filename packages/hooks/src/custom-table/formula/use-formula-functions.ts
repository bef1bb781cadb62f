import { useQuery } from '@tanstack/react-query';
import type { FormulaFunctions } from '@velmora/core/custom-table/formula/formula-endpoints';
import { readFormulaFunctions } from '@velmora/core/custom-table/formula/formula-requests';
import { useHttpClient } from '../../http/http-client-context';

const NONE: FormulaFunctions = { groups: [], extra_groups: null, operators: [] };

/** The functions that can be used in a formula. Read once, and empty until then. */
export function useFormulaFunctions(): FormulaFunctions {
  const http = useHttpClient();
  const { data } = useQuery({
    queryKey: ['custom-table', 'formula-functions'],
    queryFn: () => readFormulaFunctions(http),
    staleTime: Infinity,
    gcTime: Infinity,
  });
  return data ?? NONE;
}
