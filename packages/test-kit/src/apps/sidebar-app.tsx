import { useAppLeaving } from '@velmora/shell/services/app-leaving-context';
import { useEffect, type ComponentType, type CSSProperties } from 'react';
import { Link, Navigate, Route, Routes, useNavigate, useParams, type NavigateFunction } from 'react-router';

export interface SidebarAppOptions {
  name: string;
  /** The pixels of its sidebar. */
  width?: number;
  /** Told of each time that the app comes onto the screen, with its way to write addresses. */
  onOpen?(navigate: NavigateFunction): void;
}

/** A small app of two pages beside a sidebar. Opened without a page, it writes the first one's address. */
export function sidebarApp({ name, width = 256, onOpen }: SidebarAppOptions): ComponentType {
  function SidebarApp() {
    const navigate = useNavigate();
    const isLeaving = useAppLeaving();
    useEffect(() => {
      onOpen?.(navigate);
      // Only the first draw opens it.
      // oxlint-disable-next-line react/exhaustive-deps
    }, []);

    return (
      <div className="flex h-full" data-leaving={isLeaving}>
        <aside
          className="w-(--sidebar-width) shrink-0 border-r border-line bg-surface-4 p-4"
          style={{ '--sidebar-width': `${width}px` } as CSSProperties}
        >
          <h1>{name}</h1>
          <Link to="first">第一頁</Link>
          <Link to="second">第二頁</Link>
        </aside>
        <main className="flex-1 p-4">
          <Routes>
            <Route index element={<Navigate to="first" replace />} />
            <Route path=":page" element={<Page name={name} />} />
          </Routes>
        </main>
      </div>
    );
  }
  return SidebarApp;
}

function Page({ name }: { name: string }) {
  return (
    <p>
      {name}：{useParams().page}
    </p>
  );
}
