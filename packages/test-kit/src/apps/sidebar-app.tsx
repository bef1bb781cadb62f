import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { useAppLeaving } from '@velmora/hooks/shared/app-leaving-context';
import { useEffect, type ComponentType } from 'react';
import { Link, Navigate, Route, Routes, useNavigate, useParams, type NavigateFunction } from 'react-router';

export interface SidebarAppOptions {
  name: string;
  /** The width of the sidebar in pixels. */
  width?: number;
  /** Called each time the app is shown, with the function that changes its address. */
  onOpen?(navigate: NavigateFunction): void;
}

/** A small app with two pages and a sidebar. If the address names no page, the app changes it to the first one. */
export function sidebarApp({ name, width = 256, onOpen }: SidebarAppOptions): ComponentType {
  function SidebarApp() {
    const navigate = useNavigate();
    const isLeaving = useAppLeaving();
    useEffect(() => {
      onOpen?.(navigate);
      // Runs after the first render only.
      // oxlint-disable-next-line react/exhaustive-deps
    }, []);

    return (
      <div className="h-full" data-leaving={isLeaving}>
        <MainShell
          heading={null}
          storageKey={`${name}:sidebar`}
          defaultWidth={width}
          sidebarClass={`${APP_LIST_BACKGROUND} p-4`}
          mainClass={`${APP_MAIN_BACKGROUND} p-4`}
          sidebar={
            <>
              <h1>{name}</h1>
              <Link to="first">第一頁</Link>
              <Link to="second">第二頁</Link>
            </>
          }
        >
          <Routes>
            <Route index element={<Navigate to="first" replace />} />
            <Route path=":page" element={<Page name={name} />} />
          </Routes>
        </MainShell>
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
