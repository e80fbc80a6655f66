/*
 * Draws the module cards as instrument panels: the render function given to Cards fills each with
 * four corner brackets, a strip bearing the module's code, and a body with icon, name and
 * description. The readings in the header are fixed text, not measured values.
 */
import { Cards } from './modules';
import './mecha.css';

export const MechaSection = () => (
  <section className="sc-6-mecha">
    <header>
      <i className="sc-6-led" />
      <small>UNIT-01 / NAV-A</small>
      <i className="rule" />
      <h3>
        LUMIVANE<b> · </b>CONTROL DECK
      </h3>
      <p>POLL 8000HZ · LATCY 0.62MS · PWR 78%</p>
    </header>
    <Cards>
      {({ code, icon: Icon, zh, desc }) => (
        <>
          {['nw', 'ne', 'sw', 'se'].map((at) => <i key={at} className={`bracket is-${at}`} />)}
          <div className="strip">
            <i className="sc-6-led" />MOD-{code}
          </div>
          <div className="body">
            <i>
              <Icon size={20} />
            </i>
            <h4>{zh}</h4>
            <p>{desc}</p>
            <div className="data">
              CH<hr />01
            </div>
          </div>
        </>
      )}
    </Cards>
  </section>
);
