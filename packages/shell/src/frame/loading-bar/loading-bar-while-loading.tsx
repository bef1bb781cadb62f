import { useEffect } from 'react';
import type { LoadingService } from '../../services/services';

/** Shows the loading bar for as long as this component is drawn. */
export function LoadingBarWhileLoading({ loading }: { loading: LoadingService }) {
  useEffect(() => {
    loading.start();
    return () => loading.finish();
  }, [loading]);
  return null;
}
