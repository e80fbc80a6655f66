import { Cards } from './modules';
import './brutalist.css';

export const BrutalistSection = () => (
  <section className="sc-4-brutal">
    <header>
      <h3>
        LUMI<b>VANE</b>
      </h3>
      <p>v1.0.13 · ARCADE EDITION</p>
    </header>
    <Cards>
      {({ code, icon: Icon, en, desc }) => (
        <>
          <small>[{code}]</small>
          <i>
            <Icon size={24} strokeWidth={2.5} />
          </i>
          <h4>{en}</h4>
          <p>{desc}</p>
        </>
      )}
    </Cards>
  </section>
);
