import { useQuery } from '@tanstack/react-query';
import { readOf } from '@velmora/core/async/read';
import type { FormulaFunctions } from '@velmora/core/custom-table/formula/formula-endpoints';
import { readFormulaFunctions } from '@velmora/core/custom-table/formula/formula-requests';
import { FORMULA_WORDS } from '@velmora/core/custom-table/formula/formula-words';
import { useHttpClient } from '../../http/http-client-context';

const NONE: FormulaFunctions = { groups: [], extra_groups: null, operators: [] };

/** The functions that can be used in a formula. They are read once, and `functions` is empty until then. */
export function useFormulaFunctions() {
  const http = useHttpClient();
  const query = useQuery({
    queryKey: ['custom-table', 'formula-functions'],
    queryFn: () => readFormulaFunctions(http),
    staleTime: Infinity,
    gcTime: Infinity,
  });
  return { functions: query.data ?? NONE, read: readOf(query, FORMULA_WORDS.functionsFailed) };
}
