/*
 * Makes up type, address, backends and load of each billed load balancer. Provider, the staging
 * prefix and the number that ends the name settle the fixed traits, including the few that are
 * empty, idle or short of backends. Random draws fill in the rest. One load factor scales all
 * traffic figures, so a balancer is busy or quiet in all of them alike.
 */
import { figure, noFigure } from './figures.ts';
import { distribution, type Product } from './product.ts';

export const loadBalancers: Product<'lb'> = {
  key: 'lb',
  path: 'loadbalancers',
  field: 'lbs',
  category: 'lb',
  services: ['Elastic Load Balancing', 'SLB'],
  describe({ account, item }, random) {
    const isAws = account.data.type === 'AWS';
    const isStaging = item.resourceName.startsWith('staging');
    // Without digits at the end the number is 1, which none of the special cases below picks out.
    const number = Number(/\d+$/.exec(item.resourceName)?.[0] ?? 1);
    // The last of the Chinese shop was forgotten when its servers went; a European one has lost some of its.
    const isEmpty = !isAws && number === 6;
    const isIdle = isEmpty || (isStaging && number === 2);
    // Those neither empty nor staging get 4 to 12 backends, so taking 3 away on the next line
    // leaves at least one available.
    const backendTotal = isEmpty ? 0 : isStaging ? 2 : 4 + Math.floor(random() * 9);
    const backendAvailable = isAws && !isStaging && number === 4 ? backendTotal - 3 : backendTotal;
    // Outside AWS, numbers up to 3 are clb and higher ones nlb.
    const lbType = isAws ? 'alb' : number > 3 ? 'nlb' : 'clb';
    const isInside = number % 3 === 0;
    // Stays within 20 to 219, so that it fits as the last part of an IPv4 address.
    const host = 20 + Math.floor(random() * 200);
    // Between 0.4 and 1.4, or a hundredth of that for staging. An idle balancer gets 0, so its
    // traffic figures are available but zero, which differs from having no figure.
    const load = isIdle ? 0 : (isStaging ? 0.01 : 1) * (0.4 + random());
    // With a load of 1, an average of 4200 gives a maximum of 10,920 and a P95 of 8904.
    const busy = (avg: number) => figure(avg * load, avg * load * 2.6);
    return {
      name: item.resourceName,
      nativeId: item.resourceId,
      lbType,
      address: isInside
        ? `10.20.${number}.${host}`
        : isAws
          ? `${item.resourceName}-${host}${number}.elb.example`
          : `203.0.113.${host}`,
      addressType: isInside ? 'intranet' : 'internet',
      spec: { alb: 'Standard', nlb: 'Standard', clb: 'slb.s3.medium' }[lbType],
      vpcId: isAws ? 'vpc-0a41c7e2' : 'vpc-uf6b3d19',
      status: isAws ? 'active' : 'Active',
      backendTotal,
      backendAvailable,
      metrics: {
        activeConn: busy(4200),
        qps: busy(480),
        inKbps: busy(7100),
        outKbps: busy(52_000),
        healthyHost: figure(backendAvailable, backendAvailable),
        // The classic ones aren't charged by capacity.
        lcu: lbType === 'clb' ? noFigure : busy(6.4),
      },
      flags: [
        ...(isEmpty ? ['lbNoBackend'] : []),
        ...(backendAvailable < backendTotal ? ['lbBackendDown'] : []),
        ...(isIdle ? ['lbIdle'] : []),
      ],
    };
  },
  columns: {
    lbType: row => row.lbType,
    // Uses the peak rather than the average, as does the next column.
    activeConn: row => row.metrics?.['activeConn']?.max,
    qps: row => row.metrics?.['qps']?.max,
  },
  stats: rows => ({
    distribution: {
      lbType: distribution(rows, row => row.lbType),
      status: distribution(rows, row => row.status),
    },
  }),
  trends: [
    { id: 'ActiveConnection', label: 'resource.lbActiveConn', metric: 'activeConn', unit: '' },
    { id: 'Qps', label: 'resource.lbQps', metric: 'qps', unit: '' },
    { id: 'TrafficRX', label: 'resource.lbInKbps', metric: 'inKbps', unit: 'Kbps' },
    { id: 'TrafficTX', label: 'resource.lbOutKbps', metric: 'outKbps', unit: 'Kbps' },
  ],
};
