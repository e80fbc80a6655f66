import { useLocation, useNavigate } from 'react-router';

/** One step back. Where the program began, that would leave it, so the hub takes its place. */
export function useGoBack(): () => void {
  const navigate = useNavigate();
  const isFirst = useLocation().key === 'default';
  return () => void (isFirst ? navigate('/hub', { replace: true }) : navigate(-1));
}
