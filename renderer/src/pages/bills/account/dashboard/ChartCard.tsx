import type { ReactNode } from 'react';
import { Badge } from '#page/components/Badge.tsx';
import { Card, CardAction, CardContent, CardDescription, CardHeader, CardTitle } from '#page/components/Card.tsx';

interface ChartCardProps {
  title: string;
  description?: string | undefined;
  badge?: string | undefined;
  /** Of the chart, in pixels. */
  height?: number;
  children: ReactNode;
}

export function ChartCard({ title, description, badge, height = 300, children }: ChartCardProps) {
  return (
    <Card className="min-w-0 gap-3 py-3">
      <CardHeader>
        <CardTitle className="truncate text-title" title={title}>
          {title}
        </CardTitle>
        {description && <CardDescription className="tnum truncate">{description}</CardDescription>}
        {badge && (
          <CardAction>
            <Badge variant="secondary">{badge}</Badge>
          </CardAction>
        )}
      </CardHeader>
      <CardContent style={{ height }}>{children}</CardContent>
    </Card>
  );
}
