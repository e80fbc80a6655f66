/*
 * Shows the module cards with only icon, name, description and arrow under a short header; Cards
 * supplies the entries and the article around each.
 */
import { Cards } from './modules';
import './minimal.css';

export const MinimalSection = () => (
  <section className="sc-2-minimal">
    <header>
      <h3>
        Lumivane<b>.</b>
      </h3>
      <p>A peripheral configuration suite</p>
    </header>
    <Cards>
      {({ icon: Icon, zh, desc }) => (
        <>
          <Icon size={22} strokeWidth={1.25} />
          <h4>{zh}</h4>
          <p>{desc}</p>
          <i>→</i>
        </>
      )}
    </Cards>
  </section>
);
