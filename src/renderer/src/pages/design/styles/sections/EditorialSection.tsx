/*
 * Sets the shared module cards as a magazine page; the index that Cards passes becomes a two-digit
 * number, so index 0 prints 01 / 04.
 */
import { Cards } from './modules';
import './editorial.css';

export const EditorialSection = () => (
  <section className="sc-3-editorial">
    <header>
      <p>ISSUE 03 · CONTROL DECK</p>
      <h3>
        Light, <em>made{'\u00a0'}personal.</em>
      </h3>
    </header>
    <Cards>
      {({ icon: Icon, zh, desc }, index) => (
        <>
          <small>— {String(index + 1).padStart(2, '0')} / 04</small>
          <Icon size={22} strokeWidth={1.25} />
          <h4>{zh}</h4>
          <p>{desc}</p>
        </>
      )}
    </Cards>
  </section>
);
