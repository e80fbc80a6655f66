import { Cards } from './modules';
import './aurora.css';

export const AuroraSection = () => (
  <section className="sc-5-aurora">
    <header>
      <h3>
        Lumivane <b>Studio</b>
      </h3>
      <p>✦ Welcome back, Admin</p>
    </header>
    <Cards>
      {({ icon: Icon, zh, desc }) => (
        <>
          <i>
            <Icon size={22} />
          </i>
          <h4>{zh}</h4>
          <p>{desc}</p>
        </>
      )}
    </Cards>
  </section>
);
