import { Cards } from './modules';
import './cyberpunk.css';

export const CyberpunkSection = () => (
  <section className="sc-1-cyber">
    <header>
      <div>
        <p>[ SYS ONLINE · CH-01 ]</p>
        <h3>LUMIVANE//</h3>
      </div>
      <p>[ 8000 HZ ] [ 0.62 MS ] [ ████████░░ 78% ]</p>
    </header>
    <Cards>
      {({ code, icon: Icon, zh, desc }) => (
        <>
          <small>[ MOD-{code} ]</small>
          <i>
            <Icon size={20} />
          </i>
          <h4>{zh}</h4>
          <p>{desc}</p>
        </>
      )}
    </Cards>
  </section>
);
