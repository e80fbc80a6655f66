import { Outlet } from 'react-router';

export function LightSyncLayout() {
  return <Outlet />;
}
