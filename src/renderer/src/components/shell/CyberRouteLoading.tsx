import './loading.css';

/** Stands in the middle of its container while a page or a part of one is being prepared. */
export const CyberRouteLoading = () => (
  <div className="route-loading" aria-hidden>
    <span>
      <i />
      <i />
      <i />
      <b />
    </span>
  </div>
);
