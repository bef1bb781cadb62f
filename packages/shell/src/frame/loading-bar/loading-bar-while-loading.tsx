import { useEffect } from 'react';
import type { LoadingService } from '../../services/services';

/** One move of the loading bar for as long as it is drawn. */
export function LoadingBarWhileLoading({ loading }: { loading: LoadingService }) {
  useEffect(() => {
    loading.start();
    return () => loading.finish();
  }, [loading]);
  return null;
}
